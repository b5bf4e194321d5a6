import { expect, test } from 'vitest'
import { lossByBranch, missingExpiredMonths } from './expiredProducts'

const row = (branch_id: string, month: number, amount = 1) => ({ branch_id, year: 2026, month, amount })
const branches = [{ id: 'a' }, { id: 'b' }]

test.each([
  ['this year up to its month', 2026, '2026-04-30', { a: [2, 4], b: [1, 2, 3, 4] }],
  ['a past year as a whole', 2026, '2027-01-01', { a: [2, 4, 5, 6, 7, 8, 9, 10, 11, 12], b: [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12] }],
])('missing months: %s', (_, year, today, expected) => {
  const missing = missingExpiredMonths([row('a', 1), row('a', 3)], branches, year, today)
  expect(Object.fromEntries(missing.map(({ branch, months }) => [branch.id, months]))).toEqual(expected)
})

test('the shares of the branches, the largest loss first', () => {
  expect(lossByBranch([row('a', 1, 1_000_000), row('b', 1, 2_000_000), row('b', 2, 1_000_000)])).toEqual([
    { branchId: 'b', amount: 3_000_000, share: 75 },
    { branchId: 'a', amount: 1_000_000, share: 25 },
  ])
})
