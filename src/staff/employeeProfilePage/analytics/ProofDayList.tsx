/*
 * Lists the days behind one figure, with their number on top and the date written out in words.
 * What else a row tells depends on the kind: late days show arrival, expected start and delay,
 * worked days their hours, while absences and leave need only the date.
 */
import type { WorkDay } from '#/attendance/workDays'
import { formatHoursMinutes } from '#/attendance/workHours'
import { hoursOn, type WorkTerms } from '#/attendance/workTerms'
import { type DayKey, parseYmd } from '#/core/days'
import { MONTH_NAMES, WEEKDAY_NAMES } from '#/core/ui/calendarNames'

const TONES = { worked: 'tone-success', absent: 'tone-destructive', late: 'tone-warning', leave: 'tone-violet' }
export type ProofDayKind = keyof typeof TONES

/** "31 dekabr, payshanba" */
function inWords(day: DayKey): string {
  // `getMonth` and `getDay` both count from 0, and `getDay` starts with Sunday, so the name lists
  // must follow that order.
  const date = parseYmd(day)
  return `${date.getDate()} ${MONTH_NAMES[date.getMonth()]}, ${WEEKDAY_NAMES[date.getDay()]}`.toLowerCase()
}

export function ProofDayList({ days, kind, terms }: { days: readonly WorkDay[]; kind: ProofDayKind; terms: WorkTerms }) {
  // Returns early, so an empty period shows this message instead of a count of 0.
  if (days.length === 0) return <p className="py-6 text-center text-ink-3">Bu davrda mos kun topilmadi</p>
  return (
    <>
      <p className="text-ink-3">Jami: {days.length} kun</p>
      <ul className="grid grid-cols-1 gap-1.5">
        {days.map(({ date, checkIn, checkOut, lateMin, workedMin }) => (
          <li key={date} className={`rounded-field px-3 py-2 ${TONES[kind]}`}>
            <p className="font-semibold">{inWords(date)}</p>
            {kind === 'late' && (
              <p className="text-ink-2 text-sm">
                Kelgan: {checkIn} · Norma: {hoursOn(date, terms).start.slice(0, 5)} · +{lateMin} daqiqa
              </p>
            )}
            {kind === 'worked' && checkIn && (
              <p className="text-ink-2 text-sm">
                {checkIn} → {checkOut || '—'} · {formatHoursMinutes(workedMin)}
              </p>
            )}
          </li>
        ))}
      </ul>
    </>
  )
}
