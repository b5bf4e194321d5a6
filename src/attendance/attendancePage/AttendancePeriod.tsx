import { addDays, type DateRange, type DayKey, formatYmd, periodStart, toDateRange } from '#/core/days'
import { DateRangePicker } from '#/core/ui/DateRangePicker'
import { FilterChips } from '#/core/ui/FilterChips'

const LABELS = { bugun: 'Bugun', kecha: 'Kecha', hafta: 'Hafta', oy: 'Oy' } as const
type Preset = keyof typeof LABELS
export type AttendancePeriod = Preset | DateRange

/** The days of a period, both ends included. */
export function attendanceDays(period: AttendancePeriod, today: DayKey): DateRange {
  if (typeof period !== 'string') return period
  const yesterday = addDays(today, -1)
  const monday = periodStart('week', today)
  const first = periodStart('month', today)
  return {
    bugun: { from: today, to: today },
    kecha: { from: yesterday, to: yesterday },
    hafta: { from: monday, to: addDays(monday, 6) },
    oy: { from: first, to: addDays(periodStart('month', addDays(first, 31)), -1) },
  }[period]
}

type PeriodProps = { value: AttendancePeriod; onChange: (period: AttendancePeriod) => void }

export function AttendancePeriodChips({ value, onChange }: PeriodProps) {
  const isPreset = typeof value === 'string'
  return (
    <FilterChips
      sticky
      label="Davr"
      value={isPreset ? value : undefined}
      onChange={onChange}
      options={(Object.keys(LABELS) as Preset[]).map((preset) => ({ value: preset, label: LABELS[preset] }))}
    >
      <DateRangePicker
        dateRange={isPreset ? undefined : toDateRange(value)}
        onConfirm={({ from, to }) => onChange({ from: formatYmd(from), to: formatYmd(to) })}
      />
    </FilterChips>
  )
}
