import { addDays, type DateRange, type DayKey } from '#/core/days'

export const PERIODS = [
  { value: 'bugun', label: 'Bugun' },
  { value: 'kecha', label: 'Kecha' },
  { value: 'hafta', label: 'Hafta' },
  { value: 'oy', label: 'Oy' },
] as const

/** One of the named ones, or days of the user's choice. */
export type Period = (typeof PERIODS)[number]['value'] | DateRange

/** Each page has its own idea of a week and a month. */
export function periodDays(period: Period, today: DayKey, long: Record<'hafta' | 'oy', DateRange>): DateRange {
  if (typeof period !== 'string') return period
  const yesterday = addDays(today, -1)
  return { bugun: { from: today, to: today }, kecha: { from: yesterday, to: yesterday }, ...long }[period]
}
