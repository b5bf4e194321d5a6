import { expect, it } from 'vitest'
import { readJson } from './json.ts'

const nested = (levels: number, inside = '') => '['.repeat(levels) + inside + ']'.repeat(levels)

it('reads a hundred levels and no more, whatever stands in the texts', () => {
  const text = `${nested(200)}"\\`
  expect(readJson(nested(100, JSON.stringify(text)))).toEqual(JSON.parse(nested(100, JSON.stringify(text))))
  expect(() => readJson(nested(101))).toThrow('Nested too deeply')
  expect(() => readJson(`{"a":"\\"","b":${nested(100)}}`)).toThrow('Nested too deeply')
})
