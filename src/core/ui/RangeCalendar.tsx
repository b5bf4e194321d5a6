import { useState } from 'react'
import { type DateRange, type DayKey, formatYmd, toDateRange } from '#/core/days'
import { Calendar } from './Calendar'
import type { PickedRange } from './DateRangePicker'

type RangeCalendarProps = {
  current?: DateRange
  /** For a period that counts before it has an end. */
  onBegin?: (firstDay: DayKey) => void
  onChoose: (days: DateRange) => void
}

/** The first tap begins a new period, the second one ends it. */
export function RangeCalendar({ current, onBegin, onChoose }: RangeCalendarProps) {
  const [picked, setPicked] = useState<PickedRange | undefined>(current && toDateRange(current))
  return (
    <Calendar
      mode="range"
      resetOnSelect
      selected={picked && { from: picked.from, to: picked.to }}
      defaultMonth={picked?.from}
      onSelect={(range) => {
        if (range?.from && range.to) return onChoose({ from: formatYmd(range.from), to: formatYmd(range.to) })
        setPicked(range?.from && { from: range.from })
        if (range?.from) onBegin?.(formatYmd(range.from))
      }}
    />
  )
}
