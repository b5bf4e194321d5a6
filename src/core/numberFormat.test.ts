import { expect, test } from 'vitest'
import { formatCompactSum, formatMoneyInput, formatUz, toRawNumber } from './numberFormat'

test.each([
  [1234567.5, '1 234 567,5'],
  [-1000, '-1 000'],
  [999, '999'],
  [-0, '0'],
])('formatUz(%s)', (value, text) => {
  expect(formatUz(value)).toBe(text.replaceAll(' ', '\u00a0'))
})

test.each([
  ['1234567', '1,234,567'],
  ['12.5.6', '12.56'],
  ['.5', '0.5'],
  ['1000.', '1,000.'],
  ["1,250,000 so'm", '1,250,000'],
  ['abc', ''],
  ['.', ''],
  [null, ''],
  [1500, '1,500'],
])('formatMoneyInput(%s)', (value, text) => {
  expect(formatMoneyInput(value)).toBe(text)
  expect(formatMoneyInput(toRawNumber(text))).toBe(text)
})

test.each([
  [0, '0'],
  ['', '0'],
  ['.', '0'],
  [Number.NaN, '0'],
  [99_999, '99 999'],
  [100_000, '100 ming'],
  [999_999, '1 000 ming'],
  [1_150_000, '1,2 mln'],
  [1_250_000, '1,3 mln'],
  [-2_500_000, '-2,5 mln'],
  [9_960_000, '10 mln'],
  ["1,500,000,000 so'm", '1,5 mlrd'],
  [2_000_000_000, '2 mlrd'],
  [12_340_000_000, '12 mlrd'],
])('formatCompactSum(%s)', (value, text) => {
  expect(formatCompactSum(value).replaceAll('\u00a0', ' ')).toBe(text)
})
