import { addDays, type DateRange, type DayKey, minutesOfDay, parseYmd } from '#/core/days'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import type { Tone } from '#/core/ui/Badge'

/* When somebody has to come to work. Every page that calls a person late or absent asks here. `expected_at` in `attendance.sql` is its twin. */

export type WorkTerms = {
  workStart: string
  workEnd: string
  /** The days of the week on which nobody has to come; 0 is Sunday. */
  offDays: readonly number[]
  /** Nobody is missed before this day. Without it he is expected from the first day that is asked for. */
  since?: DayKey
  /** Days of granted leave. */
  leaveDays: readonly DayKey[]
  /** Other days on which nobody is missed: the branch was closed, or he worked on a day off instead. */
  freeDays?: readonly DayKey[]
  /** What held up to a day, the oldest first. */
  former?: readonly FormerHours[]
}

type FormerHours = { until: DayKey; work_start: string; off_days: readonly number[] }

/** Every account begins with these hours, so nobody may have chosen them. */
const FIRST_HOURS = { start: '09:00', end: '18:00' }

/** Of somebody whose account is gone nothing else is known. */
export const USUAL_TERMS: WorkTerms = { workStart: FIRST_HOURS.start, workEnd: FIRST_HOURS.end, offDays: [0], leaveDays: [] }

export const TERMS_COLUMNS =
  'user_id, status, employee_status, hired_at, created_at, work_start_time, work_end_time, former_hours, branches:branch_id(off_days, work_start, work_end)' as const

type Hours = { work_start: string; work_end: string }
type Account = { work_start_time: string; work_end_time: string; branches: Hours | null }
type Person = Account & {
  user_id: string | null
  hired_at: string | null
  created_at: string
  former_hours: unknown
  status: string
  employee_status: string
  branches: (Hours & { off_days: number[] }) | null
}

const isSameTime = (a: string, b: string) => minutesOfDay(a) === minutesOfDay(b)

/** Whose account still has the first hours comes when his branch opens, if that is later. */
export function workHoursOf({ work_start_time: start, work_end_time: end, branches: branch }: Account) {
  const opensLater = branch !== null && isSameTime(start, FIRST_HOURS.start) && minutesOfDay(branch.work_start) > minutesOfDay(start)
  if (!opensLater) return { workStart: start, workEnd: end }
  return { workStart: branch.work_start, workEnd: isSameTime(end, FIRST_HOURS.end) ? endOfDay(branch) : end }
}

/** A night ends for its staff with the day on which it began. */
const endOfDay = ({ work_start, work_end }: Hours) => (minutesOfDay(work_end) > minutesOfDay(work_start) ? work_end : '23:59')

/** The hours with which somebody begins at a branch. Nobody works round the clock. `hours_at` in `staff.sql` is its twin. */
export function firstHoursAt(branch: Hours) {
  const [opens, closes] = [minutesOfDay(branch.work_start), minutesOfDay(branch.work_end)]
  const isAlwaysOpen = opens === closes || closes - opens >= 24 * 60 - 1
  return isAlwaysOpen ? FIRST_HOURS : { start: branch.work_start, end: endOfDay(branch) }
}

/** Without an account nobody can say that he came: one that was made after the work had begun counts from the next day on. */
const firstWholeDay = (created_at: string, workStart: string): DayKey =>
  addDays(tashkentDate(created_at), minutesOfDay(tashkentTime(created_at)) > minutesOfDay(workStart) ? 1 : 0)

const isShutOut = ({ status, employee_status }: Person) =>
  ['blocked', 'disabled'].includes(status) || ['frozen', 'archived'].includes(employee_status)
const AWAY: FormerHours = { until: '9999-12-31', work_start: '00:00', off_days: [0, 1, 2, 3, 4, 5, 6] }

type Leave = { user_id: string; boshlanish_sana: DayKey; tugash_sana: DayKey; isRest?: boolean }

export function workTermsOf(person: Person, leaves: readonly Leave[]): WorkTerms {
  const { user_id, hired_at, created_at, former_hours, branches } = person
  const own = leaves.filter((leave) => leave.user_id === user_id)
  const daysOf = (leaves: readonly Leave[]) =>
    leaves.flatMap(({ boshlanish_sana, tugash_sana }) => listDays({ from: boshlanish_sana, to: tugash_sana }))
  return {
    ...workHoursOf(person),
    offDays: branches?.off_days.length ? branches.off_days : USUAL_TERMS.offDays,
    since: [firstWholeDay(created_at, workHoursOf(person).workStart), tashkentDate(hired_at ?? created_at)].sort().at(-1),
    leaveDays: daysOf(own.filter(({ isRest }) => !isRest)),
    freeDays: daysOf(own.filter(({ isRest }) => isRest)),
    // Who is blocked, frozen or archived cannot say that he comes.
    former: [...(former_hours as FormerHours[]), ...(isShutOut(person) ? [AWAY] : [])],
  }
}

export function listDays({ from, to }: DateRange): DayKey[] {
  const days: DayKey[] = []
  for (let day = from; day <= to; day = addDays(day, 1)) days.push(day)
  return days
}

/** Whoever comes so little after the start is not late. */
const GRACE_MINUTES = 15

/** What held on a day. On that of a change somebody may have come by the old hours or by the new ones. */
function formerOn(day: DayKey, { former = [] }: WorkTerms): readonly FormerHours[] {
  const first = former.findIndex(({ until }) => day <= until)
  return first < 0 ? [] : former.slice(first, first + (former[first]?.until === day ? 2 : 1))
}

/**
 * When somebody had to come on a day. Other hours or another branch make nobody late afterwards, and corrected ones hold for the days before,
 * too: so the later of both counts.
 */
export function workStartOn(day: DayKey, terms: WorkTerms): string {
  const starts = [terms.workStart, ...formerOn(day, terms).map(({ work_start }) => work_start)]
  return starts.reduce((latest, start) => (minutesOfDay(start) > minutesOfDay(latest) ? start : latest))
}

/** Whether it was a day off, by what holds now or held then. */
export const isDayOff = (day: DayKey, terms: WorkTerms): boolean =>
  [...terms.offDays, ...formerOn(day, terms).flatMap(({ off_days }) => off_days)].includes(parseYmd(day).getDay())

const freeDay = (day: DayKey, terms: WorkTerms) => {
  if (terms.leaveDays.includes(day)) return 'leave'
  return isDayOff(day, terms) || terms.freeDays?.includes(day) ? 'rest' : undefined
}

/** By how many minutes the first arrival of a day was late, by the clock in Tashkent; 0 for who was in time, or did not have to come. */
export function lateMinutes(arrival: string | Date, terms: WorkTerms): number {
  const day = tashkentDate(arrival)
  const late = minutesOfDay(tashkentTime(arrival)) - minutesOfDay(workStartOn(day, terms))
  const isExpected = !(terms.since && day < terms.since) && !freeDay(day, terms)
  return late > GRACE_MINUTES && isExpected ? late : 0
}

/** Why somebody has not come on a day. Only `absent` is held against him. */
export type Absence = 'absent' | 'leave' | 'rest' | 'future' | 'before'

/** Today nobody is missed as long as he would still be in time. */
export function absenceOn(day: DayKey, terms: WorkTerms, now: Date): Absence {
  if (terms.since && day < terms.since) return 'before'
  const free = freeDay(day, terms)
  if (free) return free
  const today = tashkentDate(now)
  const isOverdue = minutesOfDay(tashkentTime(now)) > minutesOfDay(workStartOn(day, terms)) + GRACE_MINUTES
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
  before: { label: 'Hali ish boshlamagan', tone: 'neutral' },
}
