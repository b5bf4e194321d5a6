import type { Database } from '#/core/backend/database'
import { type DayKey, minutesOfDay } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { tashkentDate } from '#/core/tashkent'
import type { Tone } from '#/core/ui/Badge'

type AttendanceRow = Database['public']['Tables']['attendance']['Row']

/** One stay at work; open until there is a `ketdim_vaqt`. */
export type AttendanceSession = Pick<AttendanceRow, 'id' | 'user_id' | 'keldim_vaqt' | 'ketdim_vaqt' | 'status'>
type WorkTimes = { work_start_time?: string | null; work_end_time?: string | null }
type WithProfile = AttendanceSession & { profiles?: WorkTimes | null }

export type AttendanceStatusLabel = { label: string; tone: Tone }

const MINUTE_MS = 60_000
const DEFAULT_START = '09:00'
/** Whoever comes so little after the start is not late. */
export const GRACE_MINUTES = 15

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

/** By the clock of the device, to the minute. */
function checkInMinute({ keldim_vaqt }: Pick<AttendanceSession, 'keldim_vaqt'>): number {
  const checkIn = new Date(keldim_vaqt)
  return checkIn.getHours() * 60 + checkIn.getMinutes()
}

/** Below 0 for who comes before the start. */
export const minutesAfterStart = (session: Pick<AttendanceSession, 'keldim_vaqt'>, start?: string | null): number =>
  checkInMinute(session) - minutesOfDay(start || DEFAULT_START)

/** Whose account names another start than the usual one is measured by it, everybody else by his branch. */
export const startOf = (ownStart: string | null | undefined, branchStart: string | null | undefined) =>
  ownStart && minutesOfDay(ownStart) !== minutesOfDay(DEFAULT_START) ? ownStart : branchStart

/** Whether somebody came, and how late, by his first session of the day. */
export function arrivalStatus(first: Pick<AttendanceSession, 'keldim_vaqt'> | undefined, start?: string | null) {
  if (!first) return { attendance_status: 'kelmadi' as const, late_minutes: 0 }
  const late_minutes = Math.max(0, minutesAfterStart(first, start))
  return { attendance_status: late_minutes > GRACE_MINUTES ? ('kech_qoldi' as const) : ('kelgan' as const), late_minutes }
}

/** Who comes back on the same day (`isReentry`) is never late, and whoever is still at work is not called late yet. */
export function attendanceStatusLabel(
  session: AttendanceSession,
  branchStart?: string | null,
  profileStart?: string | null,
  isReentry = false,
  endTime?: string | null,
): AttendanceStatusLabel {
  const closedBySystem = CLOSED_BY_SYSTEM.get(session.status)
  if (closedBySystem) return closedBySystem
  if (!session.ketdim_vaqt) return { label: isReentry ? 'Ishda (qayta keldi)' : 'Ishda', tone: 'primary' }
  const checkIn = checkInMinute(session)
  if (isReentry) return { label: endTime && checkIn >= minutesOfDay(endTime) ? 'Overtime' : 'Qayta keldi', tone: 'neutral' }
  return minutesAfterStart(session, profileStart || branchStart) > GRACE_MINUTES ? LATE : { label: 'Tugallandi', tone: 'neutral' }
}

// The device writes its times with "Z", the backend with "+05:00": as texts they would not sort.
const instantOf = (time: string) => Date.parse(time)
const byCheckIn = (a: AttendanceSession, b: AttendanceSession) => instantOf(a.keldim_vaqt) - instantOf(b.keldim_vaqt)

const sessionsByUserDay = <Session extends AttendanceSession>(sessions: readonly Session[]) =>
  groupBy([...sessions].sort(byCheckIn), (session) => `${session.user_id}|${tashkentDate(session.keldim_vaqt)}`)

/** The sessions that are not the first of their person and day. */
export function reentrySessionIds(sessions: readonly AttendanceSession[]): Set<string> {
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
  totalMs: number
}

/** The newest first. Open sessions count up to `now`. */
export function groupSessionsByUserDay<Session extends AttendanceSession>(
  sessions: readonly Session[],
  now: number,
): AttendanceDayGroup<Session>[] {
  const groups = [...sessionsByUserDay(sessions)].flatMap(([key, own]) => {
    const [first, last] = [own[0], own.at(-1)]
    if (!first || !last) return []
    const totalMs = own.reduce((sum, session) => sum + sessionElapsedMs(session, now), 0)
    const open = own.some((session) => !session.ketdim_vaqt)
    return { key, user_id: first.user_id, day: tashkentDate(first.keldim_vaqt), sessions: own, first, last, open, totalMs }
  })
  return groups.sort((a, b) => byCheckIn(b.last, a.last))
}

/** The words for how the day began and how it ended. */
export function dayGroupLabels(
  { sessions, first, last }: AttendanceDayGroup<WithProfile>,
  branchStart?: string | null,
  branchEnd?: string | null,
) {
  const start = first.profiles?.work_start_time
  const end = last.profiles?.work_end_time || branchEnd
  return {
    first: attendanceStatusLabel(first, branchStart, start),
    last: attendanceStatusLabel(last, branchStart, start, sessions.length > 1, end),
  }
}

const isLateArrival = (session: WithProfile, branchStart?: string | null) =>
  attendanceStatusLabel(session, branchStart, session.profiles?.work_start_time) === LATE

/** How many people came, and how many sessions began late or were ended by the system because somebody had left. */
export function attendanceSummaryCounts(sessions: readonly WithProfile[], branchStart?: string | null) {
  const returns = reentrySessionIds(sessions)
  return {
    keldi: new Set(sessions.map((session) => session.user_id)).size,
    kechikdi: sessions.filter((session) => !returns.has(session.id) && isLateArrival(session, branchStart)).length,
    autoKetdi: sessions.filter(({ status }) => status === 'auto_checkout' || status === 'out_of_zone').length,
  }
}

/** The employee's own figures of a period. */
export function attendanceDayCounts(groups: readonly AttendanceDayGroup<WithProfile>[], branchStart?: string | null) {
  return {
    days: groups.length,
    totalMs: groups.reduce((sum, group) => sum + group.totalMs, 0),
    late: groups.filter((group) => isLateArrival(group.first, branchStart)).length,
  }
}

// Durations ----------------------------------------------------------------------------------------------------------------

type Span = Pick<AttendanceSession, 'keldim_vaqt' | 'ketdim_vaqt'>

/** 0 while the session is open, and when a phone whose clock is late has ended it before it began. */
export const closedSessionMs = ({ keldim_vaqt, ketdim_vaqt }: Span): number =>
  ketdim_vaqt ? Math.max(0, instantOf(ketdim_vaqt) - instantOf(keldim_vaqt)) : 0

export const sessionElapsedMs = ({ keldim_vaqt, ketdim_vaqt }: Span, now: number): number =>
  Math.max(0, (ketdim_vaqt ? instantOf(ketdim_vaqt) : now) - instantOf(keldim_vaqt))

/** "8s 5d": whole hours and whole minutes. */
export function formatWorkedMs(ms: number): string {
  const minutes = Math.floor(ms / MINUTE_MS)
  return `${Math.floor(minutes / 60)}s ${minutes % 60}d`
}

export const formatSessionDuration = (session: Span): string => (session.ketdim_vaqt ? formatWorkedMs(closedSessionMs(session)) : '—')

/** "01:02:05" */
export function formatClockHms(ms: number): string {
  const seconds = Math.floor(ms / 1000)
  return [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60, seconds % 60].map((part) => String(part).padStart(2, '0')).join(':')
}
