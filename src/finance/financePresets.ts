import { addDays, type DateRange, type DayKey, formatDateDmy, periodStart } from '#/core/days'

export const FINANCE_PRESETS = [
  { value: 'today', label: 'Bugun' },
  { value: 'yesterday', label: 'Kecha' },
  { value: 'week', label: 'Hafta' },
  { value: 'month', label: 'Oy' },
  { value: 'quarter', label: 'Chorak' },
  { value: 'year', label: 'Yil' },
] as const

export type FinancePreset = (typeof FINANCE_PRESETS)[number]['value']

/** Both days count. Weeks begin on Monday, while on the page of the reports "Hafta" is the last seven days. Everything but yesterday ends today. */
export function financePresetRange(preset: FinancePreset, today: DayKey): DateRange {
  if (preset === 'today') return { from: today, to: today }
  if (preset !== 'yesterday') return { from: periodStart(preset, today), to: today }
  const yesterday = addDays(today, -1)
  return { from: yesterday, to: yesterday }
}

/** "31.12", for the chip of own days. */
export const dayAndMonth = (day: DayKey): string => day.slice(5).split('-').reverse().join('.')

/** Stands beside figures: a week or a year does not begin on the same day on every page. */
export const rangeInWords = ({ from, to }: DateRange): string =>
  from === to ? formatDateDmy(from) : `${formatDateDmy(from)} → ${formatDateDmy(to)}`
