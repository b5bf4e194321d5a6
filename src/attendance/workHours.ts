import { addDays, type DayKey, MINUTE_MS } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { dayBounds, tashkentDate } from '#/core/tashkent'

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
/** Hours are counted as a person would from the two times that the page shows, so every page comes to the same sum. */
const toShownMinute = (moment: Date) => new Date(Math.floor(moment.getTime() / MINUTE_MS) * MINUTE_MS)
const minutesBetween = (start: Date, end: Date) => Math.round((end.getTime() - start.getTime()) / MINUTE_MS)

/** In Tashkent, wherever the page is read. */
const nextMidnight = (moment: Date) => new Date(dayBounds(addDays(tashkentDate(moment), 1), '').from)

function endOf({ ketdim_vaqt }: Session, start: Date, now: Date): Date {
  const checkOut = new Date(ketdim_vaqt || Number.NaN)
  const end = isValid(checkOut) ? checkOut : now
  return end > start ? end : start
}

type Stay = { session: Session; start: Date; end: Date }

/** Who says by two phones that he is at work is there once: of each session counts what no earlier one of his has counted. */
function countStays(sessions: readonly Session[], now: Date): Stay[] {
  const stays = sessions
    .map((session) => ({ session, start: toShownMinute(new Date(session.keldim_vaqt || Number.NaN)) }))
    .filter(({ start }) => isValid(start))
    .map((stay) => ({ ...stay, end: toShownMinute(endOf(stay.session, stay.start, now)) }))
    .sort((a, b) => a.start.getTime() - b.start.getTime())
  let counted = new Date(0)
  return stays.flatMap((stay) => {
    const start = stay.start < counted ? counted : stay.start
    if (start > stay.start && stay.end <= start) return []
    counted = stay.end
    return [{ ...stay, start }]
  })
}

function splitAtMidnight({ session, start: first, end: last }: Stay): WorkSegment[] {
  const segments: WorkSegment[] = []
  for (let start = first; segments.length < MAX_SEGMENTS; start = nextMidnight(start)) {
    const midnight = nextMidnight(start)
    const goesOn = midnight < last
    const end = goesOn ? midnight : last
    segments.push({
      sessionId: session.id,
      start,
      end,
      minutes: minutesBetween(start, end),
      open: !session.ketdim_vaqt,
      clippedAtDayEnd: goesOn,
      clippedAtDayStart: start > first,
    })
    if (!goesOn) break
  }
  return segments
}

/** The days of all employees, the newest first. Open sessions last until `now`. */
export function dailyWorkSummary(sessions: readonly Session[], now = new Date()): WorkDaySummary[] {
  const people = groupBy(sessions, ({ user_id }) => user_id)
  const parts = [...people].flatMap(([user_id, own]) =>
    countStays(own, now)
      .flatMap(splitAtMidnight)
      .map((segment) => ({ user_id, day: tashkentDate(segment.start), segment })),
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

/** What these sessions count together. */
export const workedMinutes = (sessions: readonly Session[], now?: Date): number =>
  dailyWorkSummary(sessions, now).reduce((sum, day) => sum + day.creditedMinutes, 0)

/** The minutes of each session that has ended, by its id. Together they are what the day counts, unless it is impossibly long. */
export function minutesBySession(sessions: readonly Session[]): ReadonlyMap<string | undefined, number> {
  const days = dailyWorkSummary(sessions.filter(({ ketdim_vaqt }) => ketdim_vaqt))
  const parts = groupBy(
    days.flatMap(({ segments }) => segments),
    ({ sessionId }) => sessionId,
  )
  return new Map([...parts].map(([id, own]) => [id, own.reduce((sum, { minutes }) => sum + minutes, 0)]))
}

/** What somebody had worked when he came the last time, for a clock that runs on from there; without an open session all of it. */
export function workedMsBefore(open: Session | undefined, sessions: readonly Session[]): number {
  const since = Date.parse(open?.keldim_vaqt ?? '')
  const ended = sessions.filter(({ ketdim_vaqt }) => ketdim_vaqt)
  const before = ended.map((session) =>
    Date.parse(session.ketdim_vaqt ?? '') > since ? { ...session, ketdim_vaqt: open?.keldim_vaqt ?? null } : session,
  )
  return workedMinutes(before) * MINUTE_MS
}

/** "19s 30d" */
export function formatHoursMinutes(minutes: number): string {
  const whole = Math.max(0, Math.round(minutes))
  return `${Math.floor(whole / 60)}s ${whole % 60}d`
}

/** With two decimals, for a spreadsheet. */
export const toHours = (minutes: number): number => Math.round((minutes / 60) * 100) / 100
