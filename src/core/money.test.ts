import { expect, test } from 'vitest'
import { sumMoney } from './money'

test.each([
  [[0.1, 0.2], 0.3],
  [['1500000.55', 0.45, -1500000], 1],
  [[null, undefined, '', 'abc', Number.NaN, 700], 700],
  [[], 0],
])('the sum of %j is %d', (values, sum) => {
  expect(sumMoney(values)).toBe(sum)
})
