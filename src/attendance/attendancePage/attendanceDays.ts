import { addDays, type DateRange, type DayKey, periodStart } from '#/core/days'
import { type Period, periodDays } from '../control/periods'

/** Week and month are whole ones. */
export function attendanceDays(period: Period, today: DayKey): DateRange {
  const monday = periodStart('week', today)
  const first = periodStart('month', today)
  return periodDays(period, today, {
    hafta: { from: monday, to: addDays(monday, 6) },
    oy: { from: first, to: addDays(periodStart('month', addDays(first, 31)), -1) },
  })
}
