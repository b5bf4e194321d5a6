import { type DateRange, formatYmd, toDateRange } from '#/core/days'
import { DateRangePicker } from './DateRangePicker'
import { type ChipOption, FilterChips } from './FilterChips'

type PeriodChipsProps<Preset extends string> = {
  value: Preset | DateRange
  onChange: (period: Preset | DateRange) => void
  /** The named periods. What days they are is for the page to say. */
  options: readonly ChipOption<Preset>[]
}

/** The period of a page, the last chip for own dates. It stays in sight while the page scrolls. */
export function PeriodChips<Preset extends string>({ value, onChange, options }: PeriodChipsProps<Preset>) {
  const isNamed = typeof value === 'string'
  return (
    <FilterChips sticky label="Davr" value={isNamed ? value : undefined} onChange={onChange} options={options}>
      <DateRangePicker
        dateRange={isNamed ? undefined : toDateRange(value)}
        onConfirm={({ from, to }) => onChange({ from: formatYmd(from), to: formatYmd(to) })}
      />
    </FilterChips>
  )
}
