import { addDays, type DateRange, type DayKey, formatYmd, periodStart, toDateRange } from '#/core/days'
import { DateRangePicker } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'
import { PERIODS, type Period, periodDays } from '../control/periods'

/** Week and month are whole ones. */
export function attendanceDays(period: Period, today: DayKey): DateRange {
  const monday = periodStart('week', today)
  const first = periodStart('month', today)
  return periodDays(period, today, {
    hafta: { from: monday, to: addDays(monday, 6) },
    oy: { from: first, to: addDays(periodStart('month', addDays(first, 31)), -1) },
  })
}

type PeriodProps = { value: Period; onChange: (period: Period) => void }

export function AttendancePeriodChips({ value, onChange }: PeriodProps) {
  const isPreset = typeof value === 'string'
  return (
    <FilterChips sticky label="Davr" value={isPreset ? value : undefined} onChange={onChange} options={PERIODS}>
      <DateRangePicker
        dateRange={isPreset ? undefined : toDateRange(value)}
        onConfirm={({ from, to }) => onChange({ from: formatYmd(from), to: formatYmd(to) })}
      />
    </FilterChips>
  )
}
