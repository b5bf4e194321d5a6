import { addDays, type DateRange, type DayKey, periodStart } from '#/core/days'

export const REPORT_PERIOD_PRESETS = [
  { value: 'today', label: 'Bugun' },
  { value: 'yesterday', label: 'Kecha' },
  { value: 'week', label: 'Hafta' },
  { value: 'month', label: 'Oy' },
  { value: 'year', label: 'Yil' },
] as const

/** "custom": the days that the user has picked, of which one may be missing. */
export type ReportPreset = (typeof REPORT_PERIOD_PRESETS)[number]['value'] | 'custom'

/** Both days count. A week is the last seven days, while the other finance pages begin theirs on Monday; month and year reach to their ends, past today. */
export function reportPeriod(preset: ReportPreset, own: Partial<DateRange>, today: DayKey): DateRange {
  const daysAgo = (days: number) => addDays(today, -days)
  const whole = (unit: 'month' | 'year', days: number) => {
    const from = periodStart(unit, today)
    return { from, to: addDays(periodStart(unit, addDays(from, days)), -1) }
  }
  switch (preset) {
    case 'today':
      return { from: today, to: today }
    case 'yesterday':
      return { from: daysAgo(1), to: daysAgo(1) }
    case 'week':
      return { from: daysAgo(6), to: today }
    case 'month':
      return whole('month', 31)
    case 'year':
      return whole('year', 366)
    case 'custom':
      return { from: own.from ?? today, to: own.to ?? today }
  }
}
