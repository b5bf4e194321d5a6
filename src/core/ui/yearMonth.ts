import { type DateRange, type DayKey, formatYmd } from '#/core/days'

/** Months count from 0, as in `Date`. */
export type YearMonth = { year: number; month: number }

export function currentMonth(now = new Date()): YearMonth {
  return { year: now.getFullYear(), month: now.getMonth() }
}

/** The month that many months later, or earlier. */
export function addMonths({ year, month }: YearMonth, count: number): YearMonth {
  return currentMonth(new Date(year, month + count))
}

export function isLater(a: YearMonth, b: YearMonth): boolean {
  return a.year * 12 + a.month > b.year * 12 + b.month
}

/** Its first and last day. */
export function monthRange({ year, month }: YearMonth): DateRange {
  return { from: formatYmd(new Date(year, month)), to: formatYmd(new Date(year, month + 1, 0)) }
}

/** Its days, and how many places before the first one stay empty in weeks that begin on Monday. */
export function daysOfMonth({ year, month }: YearMonth): { empty: number; days: DayKey[] } {
  const count = new Date(year, month + 1, 0).getDate()
  return {
    empty: (new Date(year, month).getDay() + 6) % 7,
    days: Array.from({ length: count }, (_, index) => formatYmd(new Date(year, month, index + 1))),
  }
}
