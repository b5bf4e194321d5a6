import { Suspense } from 'react'
import type { DayPickerProps } from 'react-day-picker'
import { lazyDialog } from './lazyDialog'

const CalendarMonth = lazyDialog(async () => (await import('./CalendarMonth')).CalendarMonth)

/** One month to choose a day (`mode="single"`) or a period (`mode="range"`) from. */
export function Calendar(props: DayPickerProps) {
  return (
    <Suspense fallback={<div className="h-83 w-77" />}>
      <CalendarMonth {...props} />
    </Suspense>
  )
}
