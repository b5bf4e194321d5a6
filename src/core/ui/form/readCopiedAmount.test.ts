/*
 * Checks that spaces, commas and points all group thousands, and that words around an amount are
 * dropped.
 */
import { expect, test } from 'vitest'
import { readCopiedAmount } from './readCopiedAmount'

test.each([
  ["1 250 000 so'm", '1250000'],
  ['1,250,000', '1250000'],
  ['1.250.000', '1250000'],
  ["7\u00a0250\u00a0500,5 so'm", '7250500.5'],
  ["Jami: 12 500.25 so'm.", '12500.25'],
  ['yo‘q', ''],
])('"%s"', (copied, amount) => {
  expect(readCopiedAmount(copied)).toBe(amount)
})
