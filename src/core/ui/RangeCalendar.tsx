import { useState } from 'react'
import { type DateRange, formatYmd, toDateRange } from '#/core/days'
import { Calendar } from './Calendar'
import type { PickedRange } from './DateRangePicker'

/** The first tap begins a new period, the second one ends it. */
export function RangeCalendar({ current, onChoose }: { current?: DateRange; onChoose: (days: DateRange) => void }) {
  const [picked, setPicked] = useState<PickedRange | undefined>(current && toDateRange(current))
  return (
    <Calendar
      mode="range"
      resetOnSelect
      selected={picked && { from: picked.from, to: picked.to }}
      defaultMonth={picked?.from}
      onSelect={(range) => {
        if (range?.from && range.to) onChoose({ from: formatYmd(range.from), to: formatYmd(range.to) })
        else setPicked(range?.from && { from: range.from })
      }}
    />
  )
}
