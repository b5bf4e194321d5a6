import { expect, it } from 'vitest'
import { dayState, isActivityFalling, shortTotal, toPreviousMonth } from './calendarRules'

const month = (name: string, totals: number[]) =>
  totals.map((total_sales, index) => ({ transaction_date: `2026-${name}-0${index + 1}`, total_sales }))
const previous = toPreviousMonth(month('08', [100, 100, 100, 100, 0]))

it.each([
  ['two days without a sale', [100, 0, 0, 100], true],
  ['single days without a sale', [0, 100, 0, 100], false],
  ['three days at 60 %', [60, 60, 60, 100], true],
  ['three days at 80 %', [80, 80, 80, 100], false],
  ['empty days that are still to come', [100, 100, 100, 100, 0, 0], false],
])('warns of %s: %o', (_case, totals, isFalling) => {
  expect(isActivityFalling(month('09', totals), previous, '2026-09-04')).toBe(isFalling)
})

it.each([
  ['2026-09-01', 0, 'none'],
  ['2026-09-01', 99, 'low'],
  ['2026-09-05', 1, 'good'],
  ['2026-09-31', 1, 'good'],
])('colours %s with %i sold: %s', (day, total, state) => {
  expect(dayState(day, total, previous)).toBe(state)
})

it.each([
  [1_250_000, '1.3M'],
  [999_400, '999K'],
  [999_600, '1000K'],
])('shortens %i to %s', (total, text) => {
  expect(shortTotal(total)).toBe(text)
})
