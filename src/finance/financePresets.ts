import { addDays, type DateRange, type DayKey, periodStart } from '#/core/days'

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
