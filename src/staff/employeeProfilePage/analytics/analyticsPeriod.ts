import type { DateRange } from '#/core/days'
import { addMonths, currentMonth, monthRange, type YearMonth } from '#/core/ui/yearMonth'

export const ANALYTICS_PERIOD_LABELS = {
  this_month: 'Joriy oy',
  last_month: "O'tgan oy",
  last_3: 'Oxirgi 3 oy',
  last_6: 'Oxirgi 6 oy',
  this_year: 'Joriy yil',
} as const

/** A named one, or any other month. */
export type AnalyticsPeriod = keyof typeof ANALYTICS_PERIOD_LABELS | YearMonth

/** The first and the last day, also where that lies ahead. */
export function analyticsDays(period: AnalyticsPeriod, now: Date): DateRange {
  if (typeof period !== 'string') return monthRange(period)
  const month = currentMonth(now)
  const [first, last] = {
    this_month: [month, month],
    last_month: [addMonths(month, -1), addMonths(month, -1)],
    last_3: [addMonths(month, -2), month],
    last_6: [addMonths(month, -5), month],
    this_year: [
      { ...month, month: 0 },
      { ...month, month: 11 },
    ],
  }[period] as [YearMonth, YearMonth]
  return { from: monthRange(first).from, to: monthRange(last).to }
}
