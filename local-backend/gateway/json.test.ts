import { expect, it } from 'vitest'
import { readJson } from './json.ts'

it('reads a long list, but none of countless brackets', () => {
  const list = Array.from({ length: 1000 }, (_, i) => ({ id: i, nom: 'Chilonzor' }))
  expect(readJson(JSON.stringify(list))).toEqual(list)
  for (const brackets of ['['.repeat(10_001), `[${'{},'.repeat(10_000)}0]`]) expect(() => readJson(brackets)).toThrow('Too many values')
})
