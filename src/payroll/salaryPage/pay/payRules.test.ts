import { expect, test } from 'vitest'
import { openingAmount, paymentTypeOf, priceOfDays, suggestDeduction } from './payRules'

test.each([
  [3_000_000, 30, 7, 700_000],
  [3_100_000, 31, 3, 300_000],
  [2_950_000, 30, 5, 492_000],
  [1_015_000, 30, 15, 508_000],
  [3_000_000, 30, 0, 0],
])('of %d for %d days, %d days come to %d', (base, length, days, price) => {
  expect(priceOfDays(base / length, days)).toBe(price)
})

test.each([
  [0, 3_000_000, 500_000, 'avans'],
  [500_000, 3_000_000, 2_500_000, 'oylik'],
  [0, 3_000_000, 2_999_999.5, 'oylik'],
  [0, 0, 1, 'oylik'],
])('after %d of %d, %d are an %s', (paid, due, amount, type) => {
  expect(paymentTypeOf({ paid, due }, amount)).toBe(type)
})

test('the form offers what is missing, and a tenth of it for the debt', () => {
  expect([
    openingAmount({ remaining: 1_200_000, due: 3_000_000 }),
    openingAmount({ remaining: 0, due: 3_000_000 }),
    openingAmount({ remaining: 0, due: 0 }),
  ]).toEqual(['1200000', '3000000', ''])
  expect([suggestDeduction(3_000_000, 200_000), suggestDeduction(1_000_000, 200_000), suggestDeduction(5, 0)]).toEqual([
    200_000, 100_000, 0,
  ])
})
