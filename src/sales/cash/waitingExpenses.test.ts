import { expect, test } from 'vitest'
import { countsFor, type WaitingExpense } from './waitingExpenses'
import type { WaitingSale } from './waitingSales'

const day = '2026-09-10'
const expense = (sana: string, enteredAt: number) => ({ enteredAt, row: { sana } }) as WaitingExpense
const sale = { enteredAt: 5 } as WaitingSale
const booked = { category: 'sale_second_cash', direction: 'in', amount: 9, reversed_at: null, reversal_of_id: null } as const

test('an unsent expense counts for its day unless a sale closes the day before it', () => {
  expect(countsFor(day, [])(expense(day, 6))).toBe(true)
  expect(countsFor(day, [])(expense('2026-09-09', 6))).toBe(false)
  expect(countsFor(day, [], sale)(expense(day, 4))).toBe(true)
  expect(countsFor(day, [], sale)(expense(day, 6))).toBe(false)
  expect(countsFor(day, [booked])(expense(day, 4))).toBe(false)
})
