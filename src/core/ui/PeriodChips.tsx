import { DATE_PRESET_LABELS, type DatePreset, type DateRange, formatYmd, getDateRangePreset, toDateRange } from '#/core/days'
import { DateRangePicker } from './DateRangePicker'
import { FilterChips } from './FilterChips'

/** A named period, or own dates. `periodDays` makes days of it. */
export type Period = DatePreset | DateRange

export const periodDays = (period: Period): DateRange => (typeof period === 'string' ? getDateRangePreset(period) : period)

const PRESETS = Object.keys(DATE_PRESET_LABELS) as DatePreset[]

type PeriodChipsProps = {
  value: Period
  onChange: (period: Period) => void
  /** Without them all named periods are offered. */
  presets?: readonly DatePreset[]
}

/** The period of a report, the last chip for own dates. It stays in sight while the page scrolls. */
export function PeriodChips({ value, onChange, presets = PRESETS }: PeriodChipsProps) {
  const ownDates = typeof value === 'string' ? undefined : value
  return (
    <FilterChips
      sticky
      label="Davr"
      value={typeof value === 'string' ? value : undefined}
      onChange={onChange}
      options={presets.map((preset) => ({ value: preset, label: DATE_PRESET_LABELS[preset] }))}
    >
      <DateRangePicker
        dateRange={ownDates && toDateRange(ownDates)}
        onConfirm={({ from, to }) => onChange({ from: formatYmd(from), to: formatYmd(to) })}
      />
    </FilterChips>
  )
}
