import { expect, test } from 'vitest'
import {
  fmtSignedSom,
  fmtSom,
  formatCompactSum,
  formatMoneyInput,
  formatShortAmount,
  formatSpaced,
  formatUz,
  toRawNumber,
} from './numberFormat'

test.each([
  [1234567.5, '1 234 567,5'],
  [-1000, '-1 000'],
  [999, '999'],
  [-0.0001, '0'],
  [0.1 + 0.2, '0,3'],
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
  ['.', '0.'],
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

test.each([
  [1234567.6, '1 234 568'],
  [-1234.4, '-1 234'],
  [null, '0'],
])("whole so'm of %s", (amount, digits) => {
  expect(formatSpaced(amount)).toBe(digits)
  expect(fmtSom(amount)).toBe(`${digits.replaceAll(' ', '\u00a0')} so'm`)
})

test.each([
  [1_234_567_890, '1.2B', '1234.6M'],
  [-1_500_000, '-1.5M', '-1.5M'],
  [45_600, '45.6K', '46K'],
  [2000, '2.0K', '2K'],
  [-0.4, '0', '0'],
  [Number.NaN, '0', '0'],
])('formatShortAmount(%s)', (value, long, short) => {
  expect(formatShortAmount(value)).toBe(long)
  expect(formatShortAmount(value, { wholeThousands: true, withoutBillions: true })).toBe(short)
})

test('the sign of an amount is taken before rounding', () => {
  expect([0, -1500, 0.4].map(fmtSignedSom)).toEqual(["0 so'm", "-1\u00a0500 so'm", "+0 so'm"])
})
