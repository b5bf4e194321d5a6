import type { Database } from '#/core/backend/database'
import { type DateRange, type DayKey, minutesOfDay } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import type { Tone } from '#/core/ui/Badge'
import { workedMinutes } from './workHours'
import { absenceIn, lateMinutes, USUAL_TERMS, type WorkTerms } from './workTerms'

type AttendanceRow = Database['public']['Tables']['attendance']['Row']

/** One stay at work; open until there is a `ketdim_vaqt`. */
export type AttendanceSession = Pick<AttendanceRow, 'id' | 'user_id' | 'keldim_vaqt' | 'ketdim_vaqt' | 'status'>
type WithTerms = AttendanceSession & { terms: WorkTerms }

export type AttendanceStatusLabel = { label: string; tone: Tone }

/** How a session was ended that nobody ended by hand. */
const CLOSED_BY_SYSTEM: ReadonlyMap<string, AttendanceStatusLabel> = new Map([
  ['auto_checkout', { label: 'Avto-chiqish', tone: 'destructive' }],
  ['out_of_zone', { label: 'Hududdan chiqdi', tone: 'destructive' }],
  ['auto_closed_no_signal', { label: 'Signal yo‘q — avto yopildi', tone: 'destructive' }],
  ['auto_closed_outside', { label: 'Hududdan tashqarida — avto yopildi', tone: 'destructive' }],
  ['auto_closed_day_end', { label: 'Kun yakunida yopildi', tone: 'neutral' }],
  ['shift_rollover', { label: 'Smena davom etdi', tone: 'neutral' }],
  ['auto_closed', { label: 'Avto yopildi', tone: 'destructive' }],
  ['gps_error', { label: 'GPS xato', tone: 'neutral' }],
])

const LATE: AttendanceStatusLabel = { label: 'Kechikdi', tone: 'destructive' }

/** Whether somebody came on these days, and how late, by his first session; else why he has not. */
export function arrivalStatus(first: Pick<AttendanceSession, 'keldim_vaqt'> | undefined, days: DateRange, terms: WorkTerms, now: Date) {
  if (!first) {
    const absence = absenceIn(days, terms, now)
    return { attendance_status: absence === 'absent' ? ('kelmadi' as const) : absence, late_minutes: 0 }
  }
  const late_minutes = lateMinutes(first.keldim_vaqt, terms)
  return { attendance_status: late_minutes > 0 ? ('kech_qoldi' as const) : ('kelgan' as const), late_minutes }
}

/** Who comes back on the same day (`isReentry`) is never late. */
export function attendanceStatusLabel(session: AttendanceSession, isReentry = false, terms = USUAL_TERMS): AttendanceStatusLabel {
  const closedBySystem = CLOSED_BY_SYSTEM.get(session.status)
  if (closedBySystem) return closedBySystem
  if (!session.ketdim_vaqt) return { label: isReentry ? 'Ishda (qayta keldi)' : 'Ishda', tone: 'primary' }
  if (!isReentry) return lateMinutes(session.keldim_vaqt, terms) > 0 ? LATE : { label: 'Tugallandi', tone: 'neutral' }
  const isOvertime = minutesOfDay(tashkentTime(session.keldim_vaqt)) >= minutesOfDay(terms.workEnd)
  return { label: isOvertime ? 'Overtime' : 'Qayta keldi', tone: 'neutral' }
}

// The device writes its times with "Z", the backend with "+05:00": as texts they would not sort.
const instantOf = (time: string) => Date.parse(time)
type Arrival = Pick<AttendanceSession, 'id' | 'user_id' | 'keldim_vaqt'>
const byCheckIn = (a: Arrival, b: Arrival) => instantOf(a.keldim_vaqt) - instantOf(b.keldim_vaqt)

const sessionsByUserDay = <Session extends Arrival>(sessions: readonly Session[]) =>
  groupBy([...sessions].sort(byCheckIn), (session) => `${session.user_id}|${tashkentDate(session.keldim_vaqt)}`)

/** The sessions that are not the first of their person and day. */
export function reentrySessionIds(sessions: readonly Arrival[]): Set<string> {
  return new Set([...sessionsByUserDay(sessions).values()].flatMap(([, ...returns]) => returns.map((session) => session.id)))
}

/** What one person did on one day, in the order of coming. */
export type AttendanceDayGroup<Session extends AttendanceSession = AttendanceSession> = {
  key: string
  user_id: string
  day: DayKey
  sessions: Session[]
  first: Session
  last: Session
  open: boolean
  minutes: number
}

/** The newest first. Open sessions count up to `now`. */
export function groupSessionsByUserDay<Session extends AttendanceSession>(
  sessions: readonly Session[],
  now: Date,
): AttendanceDayGroup<Session>[] {
  const groups = [...sessionsByUserDay(sessions)].flatMap(([key, own]) => {
    const [first, last] = [own[0], own.at(-1)]
    if (!first || !last) return []
    const open = own.some((session) => !session.ketdim_vaqt)
    const day = tashkentDate(first.keldim_vaqt)
    return { key, user_id: first.user_id, day, sessions: own, first, last, open, minutes: workedMinutes(own, now) }
  })
  return groups.sort((a, b) => byCheckIn(b.last, a.last))
}

export const isLateDay = ({ first }: AttendanceDayGroup<WithTerms>): boolean => lateMinutes(first.keldim_vaqt, first.terms) > 0

/** The first arrival of each person and day, and whether it was late. */
export function firstArrivals<Session extends Arrival>(sessions: readonly Session[], termsOf: (session: Session) => WorkTerms) {
  const firsts = [...sessionsByUserDay(sessions).values()].flatMap(([first]) => first ?? [])
  return firsts.map((first) => ({ ...first, isLate: lateMinutes(first.keldim_vaqt, termsOf(first)) > 0 }))
}

/** How many people came, on how many days somebody was late, and how many sessions the system ended because somebody had left. */
export function attendanceSummaryCounts(sessions: readonly WithTerms[]) {
  return {
    keldi: new Set(sessions.map((session) => session.user_id)).size,
    kechikdi: firstArrivals(sessions, ({ terms }) => terms).filter(({ isLate }) => isLate).length,
    autoKetdi: sessions.filter(({ status }) => status === 'auto_checkout' || status === 'out_of_zone').length,
  }
}

/** "01:02:05" */
export function formatClockHms(ms: number): string {
  const seconds = Math.floor(ms / 1000)
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')
}
