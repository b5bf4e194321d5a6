import { type DayKey, formatYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'

type Session = { id?: string; user_id: string; keldim_vaqt: string | null; ketdim_vaqt: string | null }

/** The part of a session that falls on one day. */
export type WorkSegment = {
  sessionId: string | undefined
  start: Date
  end: Date
  minutes: number
  /** Nobody has checked out yet. */
  open: boolean
  /** The session goes on after midnight. */
  clippedAtDayEnd: boolean
  /** It began on an earlier day. */
  clippedAtDayStart: boolean
}

/** What one employee worked on one day. */
export type WorkDaySummary = {
  day: DayKey
  user_id: string
  segments: WorkSegment[]
  totalMinutes: number
  /** What the day counts, which has a limit. */
  creditedMinutes: number
  hasOpenSession: boolean
  longestOpenMinutes: number
  isSuspicious: boolean
  reasons: string[]
  firstIn: Date
  lastOut: Date | null
}

/** Nobody works longer on one day: somebody forgot to check out. */
const MAX_DAY_MINUTES = 18 * 60
/** A corrupt time must not cut a session into endless days. */
const MAX_SEGMENTS = 400

const isValid = (moment: Date) => !Number.isNaN(moment.getTime())
const minutesBetween = (start: Date, end: Date) => Math.round((end.getTime() - start.getTime()) / 60_000)

/** By the calendar of the device, in which a day may have 23 or 25 hours. */
const nextMidnight = (moment: Date) => new Date(moment.getFullYear(), moment.getMonth(), moment.getDate() + 1)

function endOf({ ketdim_vaqt }: Session, start: Date, now: Date): Date {
  const checkOut = new Date(ketdim_vaqt || Number.NaN)
  const end = isValid(checkOut) ? checkOut : now
  return end > start ? end : start
}

function splitAtMidnight(session: Session, now: Date): WorkSegment[] {
  const checkIn = new Date(session.keldim_vaqt || Number.NaN)
  if (!isValid(checkIn)) return []
  const checkOut = endOf(session, checkIn, now)
  const segments: WorkSegment[] = []
  for (let start = checkIn; segments.length < MAX_SEGMENTS; start = nextMidnight(start)) {
    const midnight = nextMidnight(start)
    const goesOn = midnight < checkOut
    const end = goesOn ? midnight : checkOut
    segments.push({
      sessionId: session.id,
      start,
      end,
      minutes: minutesBetween(start, end),
      open: !session.ketdim_vaqt,
      clippedAtDayEnd: goesOn,
      clippedAtDayStart: start > checkIn,
    })
    if (!goesOn) break
  }
  return segments
}

/** The days of all employees, the newest first. Open sessions last until `now`. */
export function dailyWorkSummary(sessions: readonly Session[], now = new Date()): WorkDaySummary[] {
  const parts = sessions.flatMap((session) =>
    splitAtMidnight(session, now).map((segment) => ({ user_id: session.user_id, day: formatYmd(segment.start), segment })),
  )
  const days = groupBy(parts, ({ user_id, day }) => `${user_id}|${day}`)
  return [...days.values()].flatMap(summarizeDay).sort((a, b) => (a.day === b.day ? 0 : a.day < b.day ? 1 : -1))
}

function summarizeDay(parts: readonly { user_id: string; day: DayKey; segment: WorkSegment }[]): WorkDaySummary[] {
  const segments = parts.map((part) => part.segment).sort((a, b) => a.start.getTime() - b.start.getTime())
  const [part, first] = [parts[0], segments[0]]
  if (!part || !first) return []
  const open = segments.filter((segment) => segment.open)
  const totalMinutes = segments.reduce((sum, segment) => sum + segment.minutes, 0)
  const longestOpenMinutes = Math.max(0, ...open.map((segment) => segment.minutes))
  const reasons = [
    totalMinutes > MAX_DAY_MINUTES && `Kunlik jami ${formatHoursMinutes(totalMinutes)} — 18 soatdan ortiq`,
    longestOpenMinutes > MAX_DAY_MINUTES && `Ketdim bosilmagan — sessiya ${formatHoursMinutes(longestOpenMinutes)} ochiq`,
  ].filter((reason) => reason !== false)
  return [
    {
      day: part.day,
      user_id: part.user_id,
      segments,
      totalMinutes,
      creditedMinutes: Math.min(totalMinutes, MAX_DAY_MINUTES),
      hasOpenSession: open.length > 0,
      longestOpenMinutes,
      isSuspicious: reasons.length > 0,
      reasons,
      firstIn: first.start,
      lastOut: segments.findLast((segment) => !segment.open)?.end ?? null,
    },
  ]
}

/** "19s 30d" */
export function formatHoursMinutes(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes))
  return `${Math.floor(whole / 60)}s ${whole % 60}d`
}

/** With two decimals, for a spreadsheet. */
export const toHours = (minutes: number): number => Math.round((minutes / 60) * 100) / 100
