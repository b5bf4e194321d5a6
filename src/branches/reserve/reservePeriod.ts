import { addDays, type DateRange, type DayKey, parseYmd, periodStart } from '#/core/days'

export const RESERVE_PERIOD_LABELS = { day: 'Bugun', week: 'Hafta', month: 'Oy', year: 'Yil' } as const
export type ReservePeriod = keyof typeof RESERVE_PERIOD_LABELS
export const RESERVE_PERIODS = Object.entries(RESERVE_PERIOD_LABELS).map(([value, label]) => ({ value: value as ReservePeriod, label }))

/** All of them end today; a week is today and the six days before. */
export function reservePeriodDays(period: ReservePeriod, today: DayKey): DateRange {
  const starts: Record<ReservePeriod, DayKey> = {
    day: today,
    week: addDays(today, -6),
    month: periodStart('month', today),
    year: periodStart('year', today),
  }
  return { from: starts[period], to: today }
}

/** The first and the last moment of the days on this device, for the filters of a backend read. */
export function periodMoments({ from, to }: DateRange): { from: string; to: string } {
  const end = parseYmd(addDays(to, 1)).getTime() - 1
  return { from: parseYmd(from).toISOString(), to: new Date(end).toISOString() }
}
