import { addDays, type DayKey, parseYmd, periodStart, rangeInWords, todayYmd } from '#/core/days'
import { MONTH_NAMES_WITH_Y } from '#/core/ui/calendarNames'
import { currentMonth, monthRange } from '#/core/ui/yearMonth'

export const HISTORY_PRESETS = [
  { value: 'today', label: 'Bugun' },
  { value: 'yesterday', label: 'Kecha' },
  { value: 'week', label: 'Hafta' },
  { value: 'month', label: 'Oy' },
  { value: 'quarter', label: 'Chorak' },
  { value: 'year', label: 'Yil' },
] as const

type HistoryPreset = (typeof HISTORY_PRESETS)[number]['value']
/** Both days count. */
export type HistoryPeriod = { preset: HistoryPreset | 'pick-month' | 'pick-day' | 'pick-range'; startDate: DayKey; endDate: DayKey }

export function historyPeriodPreset(preset: string, today: DayKey = todayYmd()): HistoryPeriod {
  const year = today.slice(0, 4)
  switch (preset) {
    case 'today':
      return { preset, startDate: today, endDate: today }
    case 'yesterday':
      return { preset, startDate: addDays(today, -1), endDate: addDays(today, -1) }
    case 'week':
      return { preset, startDate: addDays(today, -6), endDate: today }
    case 'quarter':
      return { preset, startDate: periodStart('quarter', today), endDate: today }
    case 'year':
      return { preset, startDate: `${year}-01-01`, endDate: `${year}-12-31` }
    default: {
      const { from, to } = monthRange(currentMonth(parseYmd(today)))
      return { preset: 'month', startDate: from, endDate: to }
    }
  }
}

/** A named period goes along with the calendar when the page stays open past midnight. */
export function currentPeriod(period: HistoryPeriod, today: DayKey): HistoryPeriod {
  return period.preset.startsWith('pick-') ? period : historyPeriodPreset(period.preset, today)
}

export function describePeriod({ preset, startDate, endDate }: HistoryPeriod): string {
  return preset === 'pick-month' ? monthName(startDate) : rangeInWords({ from: startDate, to: endDate })
}

export function monthName(day: DayKey): string {
  const { year, month } = currentMonth(parseYmd(day))
  return `${MONTH_NAMES_WITH_Y[month]} ${year}`
}
