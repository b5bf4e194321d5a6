import { dayAndMonth } from '#/core/days'
import type { MonthAttendanceStats } from './employeeStats'

/** How somebody came to work this month, for who decides about his request. */
export function MonthAttendance({ workedDays, absentDays, lastAbsenceDate }: MonthAttendanceStats) {
  const figures = { Ishlagan: workedDays, Kelmagan: absentDays, Oxirgi: dayAndMonth(lastAbsenceDate) || '—' }
  return (
    <dl className="mt-1 flex flex-wrap gap-x-2 rounded-field bg-sunken px-3 py-2 text-center">
      {Object.entries(figures).map(([label, value]) => (
        <div key={label} className="flex-1">
          <dt className="text-ink-3 text-xs">{label}</dt>
          <dd className="font-semibold">{value}</dd>
        </div>
      ))}
    </dl>
  )
}
