import type { DayKey } from '#/core/days'
import { MONTH_NAMES_WITH_Y } from '#/core/ui/calendarNames'

/** "10-sentyabr, 2026" */
export function longDay(day: DayKey): string {
  const [year, month, date] = day.split('-').map(Number)
  return `${date}-${MONTH_NAMES_WITH_Y[(month ?? 1) - 1]?.toLowerCase()}, ${year}`
}

type DaySummary = { transaction_date: DayKey; total_sales: number }

/** By the day of the month: the 5th is compared with the 5th. */
type PreviousMonth = ReadonlyMap<string, number>

export const toPreviousMonth = (rows: readonly DaySummary[]): PreviousMonth =>
  new Map(rows.map(({ transaction_date, total_sales }) => [transaction_date.slice(8), total_sales]))

export const DAY_STATES = {
  good: { tone: 'success', label: 'Yaxshi' },
  low: { tone: 'warning', label: 'Past' },
  none: { tone: 'destructive', label: "Savdo yo'q" },
} as const

/** Against the same day of the month before. */
export function dayState(day: DayKey, total: number, previous: PreviousMonth): keyof typeof DAY_STATES {
  if (total === 0) return 'none'
  return total < (previous.get(day.slice(8)) ?? 0) ? 'low' : 'good'
}

export const shortTotal = (total: number): string =>
  total >= 1_000_000 ? `${(total / 1_000_000).toFixed(1)}M` : `${Math.round(total / 1000)}K`

const LOW_SHARE = 0.7

/** Two days in a row without a sale, or three far below the month before. Days without a row are unknown. */
export function isActivityFalling(rows: readonly DaySummary[], previous: PreviousMonth, today: DayKey): boolean {
  let emptyRun = 0
  let longestRun = 0
  let lowDays = 0
  for (const { transaction_date: day, total_sales: total } of rows.filter((row) => row.transaction_date <= today)) {
    emptyRun = total === 0 ? emptyRun + 1 : 0
    longestRun = Math.max(longestRun, emptyRun)
    if (total !== 0 && total < LOW_SHARE * (previous.get(day.slice(8)) ?? 0)) lowDays += 1
  }
  return longestRun >= 2 || lowDays >= 3
}
