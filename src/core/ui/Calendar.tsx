import { lazy, Suspense } from 'react'
import type { DayPickerProps } from 'react-day-picker'

const CalendarMonth = lazy(() => import('./CalendarMonth').then((module) => ({ default: module.CalendarMonth })))

/** One month to choose a day (`mode="single"`) or a period (`mode="range"`) from. */
export function Calendar(props: DayPickerProps) {
  return (
    <Suspense fallback={<div className="h-83 w-77" />}>
      <CalendarMonth {...props} />
    </Suspense>
  )
}
