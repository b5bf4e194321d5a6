import { addDays, type DateRange, type DayKey, minutesOfDay } from '#/core/days'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import type { Tone } from '#/core/ui/Badge'

/* Who was late or absent. Every page that says so asks here; who had to come on which day is known to `work_days` in `attendance.sql`. */

/** When somebody has to come to work. */
export type WorkTerms = {
  /** His hours of today. */
  workStart: string
  workEnd: string
  /** Since when he has an account. */
  since?: DayKey
  /** Why he did not have to come on a day: he was not hired yet, on leave, or free. */
  free?: Readonly<Record<DayKey, 'before' | 'leave' | 'rest'>>
  /** Days on which he had other hours. */
  otherHours?: Readonly<Record<DayKey, { start: string; end: string }>>
}

export const USUAL_TERMS: WorkTerms = { workStart: '09:00', workEnd: '18:00' }

/** Of somebody who has no account, or none any more. Nobody can miss him. */
export const UNKNOWN_TERMS: WorkTerms = { ...USUAL_TERMS, since: '9999-12-31' }

export function hoursOn(day: DayKey, { workStart, workEnd, otherHours }: WorkTerms): { start: string; end: string } {
  return otherHours?.[day] ?? { start: workStart, end: workEnd }
}

export function listDays({ from, to }: DateRange): DayKey[] {
  const days: DayKey[] = []
  for (let day = from; day <= to; day = addDays(day, 1)) days.push(day)
  return days
}

/** Whoever comes so little after the start is not late. `is_late` in `attendance.sql` is its twin. */
const GRACE_MINUTES = 15

/** Why somebody did not have to come on a day; undefined when he had to. */
const freeOn = (day: DayKey, { since = '', free }: WorkTerms) => (day < since ? 'before' : free?.[day])

/** By how many minutes the first arrival of a day was late, by the clock in Tashkent; 0 for who was in time, or did not have to come. */
export function lateMinutes(arrival: string | Date, terms: WorkTerms): number {
  const day = tashkentDate(arrival)
  const late = minutesOfDay(tashkentTime(arrival)) - minutesOfDay(hoursOn(day, terms).start)
  return late > GRACE_MINUTES && !freeOn(day, terms) ? late : 0
}

/** Why somebody has not come on a day. Only `absent` is held against him. */
export type Absence = 'absent' | 'leave' | 'rest' | 'future' | 'before'

/** Today nobody is missed as long as he would still be in time. */
export function absenceOn(day: DayKey, terms: WorkTerms, now: Date): Absence {
  const free = freeOn(day, terms)
  if (free) return free
  const today = tashkentDate(now)
  const isOverdue = minutesOfDay(tashkentTime(now)) > minutesOfDay(hoursOn(day, terms).start) + GRACE_MINUTES
  return day < today || (day === today && isOverdue) ? 'absent' : 'future'
}

/** The same for somebody who has not come on any of these days. */
export function absenceIn(days: DateRange, terms: WorkTerms, now: Date): Absence {
  const absences = listDays(days).map((day) => absenceOn(day, terms, now))
  return absences.includes('absent') ? 'absent' : (absences.at(-1) ?? 'future')
}

export const ABSENCES: Record<Absence, { label: string; tone: Tone }> = {
  absent: { label: 'Kelmadi', tone: 'destructive' },
  leave: { label: "Ta'tilda", tone: 'violet' },
  rest: { label: 'Dam olish kuni', tone: 'primary' },
  future: { label: 'Hali kelmagan', tone: 'neutral' },
  before: { label: 'Davomat boshlanmagan', tone: 'neutral' },
}
