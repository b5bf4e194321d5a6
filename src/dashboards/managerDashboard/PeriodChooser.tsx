/*
 * Offers the fixed periods as chips, and one more chip that opens a calendar for days of one's
 * own. It holds no choice itself: each one goes to `onChoose` and comes back as `period` and
 * `custom`.
 */
import { type DayKey, dayAndMonth } from '#/core/days'
import { FilterChips } from '#/core/ui/FilterChips'
import { PickingChip } from '#/core/ui/PickingChip'
import { RangeCalendar } from '#/core/ui/RangeCalendar'
import { MANAGER_PERIODS, type ManagerPeriod } from './managerPeriod'

/** `to` is the end that was chosen before, as long as the new period has none of its own. */
export type CustomDays = { from?: DayKey; to?: DayKey }

type PeriodChooserProps = {
  period: ManagerPeriod
  custom: CustomDays
  onChoose: (period: ManagerPeriod, custom?: CustomDays) => void
}

export function PeriodChooser({ period, custom, onChoose }: PeriodChooserProps) {
  const { from, to } = custom
  // An own period without a start does not count as chosen yet, and the chip keeps its plain
  // "Sana".
  const isCustom = period === 'custom' && from !== undefined
  // The first day tapped is already reported, while the calendar stays open. An earlier end is
  // kept if it still fits: with the end on 5 December, a start on the 3rd keeps it and one on the
  // 7th drops it.
  return (
    <FilterChips
      label="Davr"
      value={period === 'custom' ? undefined : period}
      onChange={(next) => onChoose(next)}
      options={MANAGER_PERIODS}
    >
      <PickingChip
        isChosen={isCustom}
        label={isCustom ? [from, to].flatMap((day) => (day ? dayAndMonth(day) : [])).join(' - ') : 'Sana'}
        align="end"
      >
        {(close) => (
          <RangeCalendar
            current={from && to ? { from, to } : undefined}
            onBegin={(start) => onChoose('custom', { from: start, to: to && to >= start ? to : undefined })}
            onChoose={(days) => {
              onChoose('custom', days)
              close()
            }}
          />
        )}
      </PickingChip>
    </FilterChips>
  )
}
