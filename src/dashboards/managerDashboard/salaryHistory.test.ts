import { expect, test } from 'vitest'
import { salaryByMonth } from './salaryHistory'

test('wages by month, over the turn of the year', () => {
  const paid = (yil: number, oy: number, paid_amount: number) => ({ yil, oy, paid_amount })
  const months = salaryByMonth([paid(2026, 3, 9), paid(2026, 4, 1), paid(2027, 3, 2), paid(2027, 3, 3)], '2027-03-31')
  expect(months).toHaveLength(12)
  expect([months[0], months[11]]).toEqual([
    { label: "Apr '26", paid: 1 },
    { label: "Mar '27", paid: 5 },
  ])
})
