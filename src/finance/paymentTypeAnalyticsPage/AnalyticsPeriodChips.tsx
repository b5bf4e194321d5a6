import { dayAndMonth } from '#/core/days'
import { FilterChips } from '#/core/ui/FilterChips'
import { PickingChip } from '#/core/ui/PickingChip'
import { RangeCalendar } from '#/core/ui/RangeCalendar'
import { ANALYTICS_PERIODS, type AnalyticsPeriod } from './analyticsFigures'

type AnalyticsPeriodChipsProps = { period: AnalyticsPeriod; onChange: (period: AnalyticsPeriod) => void }

/** The last chip is for own days, which count as soon as both are chosen. */
export function AnalyticsPeriodChips({ period, onChange }: AnalyticsPeriodChipsProps) {
  const own = typeof period === 'object' ? period : undefined
  return (
    <FilterChips
      sticky
      label="Davr"
      value={typeof period === 'string' ? period : undefined}
      onChange={onChange}
      options={ANALYTICS_PERIODS}
    >
      <PickingChip label={own ? `${dayAndMonth(own.from)} – ${dayAndMonth(own.to)}` : 'Sana oralig‘i'} isChosen={own !== undefined}>
        {(close) => (
          <RangeCalendar
            current={own}
            onChoose={(days) => {
              onChange(days)
              close()
            }}
          />
        )}
      </PickingChip>
    </FilterChips>
  )
}
