import { formatHoursMinutes } from '#/attendance/workHours'
import { addDays, clockTime, type DateRange, type DayKey, formatYmd, momentOn, parseYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { expectedSince, expectedUntil, listDays } from '../../expectedDays'
import type { Session } from '../workDays'
import type { WorkTimes } from './analyticsFigures'

export type ProofItem = { date: DayKey; meta: string }
export type ProofKind = 'attendance' | 'workHours' | 'punctuality' | 'overtime' | 'leave' | 'penalty'
export type ProofList = { title: string; items: ProofItem[] }

type Stay = { from: Date; to: Date | null }
type ProofInput = WorkTimes & { sessions: readonly Session[]; range: DateRange; leaveDays: ReadonlySet<DayKey>; expectedDays: number }

const MOST_MINUTES = 24 * 60
/** The rating counts a begun minute as soon as half of it has passed. */
const roundedMinutes = (from: number, to: number) => Math.max(0, Math.round((to - from) / 60_000))

/** The days behind each part of the discipline rating. A stay counts for the day on which it began, until its end. */
export function disciplineProofs(input: ProofInput, now: Date): Record<ProofKind, ProofList> {
  const { sessions, range, workStart, workEnd, offDays, hiredAt, leaveDays, expectedDays } = input
  const isOff = (day: DayKey) => offDays.includes(parseYmd(day).getDay())
  const stays = sessions
    .map(({ keldim_vaqt, ketdim_vaqt }): Stay => ({ from: new Date(keldim_vaqt), to: ketdim_vaqt ? new Date(ketdim_vaqt) : null }))
    .sort((a, b) => a.from.getTime() - b.from.getTime())
  const byDay = groupBy(stays, ({ from }) => formatYmd(from))
  const days = [...byDay].filter(([day]) => !isOff(day)).map(([day, ofDay]) => proveDay(day, ofDay, workStart, workEnd, now))

  const late = days.filter(({ lateMin }) => lateMin > 0)
  const onTime = days.filter(({ lateMin }) => lateMin === 0)
  const overtime = days.filter((day) => day.overtime > 0)
  const until = expectedUntil(now, workStart)
  const expected = listDays({ from: expectedSince(range.from, hiredAt), to: range.to })
  const absent = expected.filter((day) => !isOff(day) && !leaveDays.has(day) && !byDay.has(day) && day <= until)
  const penalties = [
    ...late.map(({ date, arrival }) => ({ date, meta: `🟡 ${arrival}` })),
    ...absent.map((date) => ({ date, meta: '🔴 Kelmadi' })),
  ].sort((a, b) => (a.date < b.date ? -1 : 1))
  return {
    attendance: {
      title: `📅 Ishlangan kunlar (${days.length}/${expectedDays})`,
      items: days.map(({ date, times }) => ({ date, meta: times })),
    },
    workHours: { title: '⏱️ Ish soatlari (kunlik)', items: days.map(({ date, hours }) => ({ date, meta: hours })) },
    punctuality: {
      title: `✅ Vaqtida kelgan kunlar (${onTime.length})`,
      items: onTime.map(({ date, arrival }) => ({ date, meta: arrival })),
    },
    overtime: {
      title: `⚡ Overtime kunlari (${overtime.length})`,
      items: overtime.map((day) => ({ date: day.date, meta: `+${formatHoursMinutes(day.overtime)}` })),
    },
    leave: {
      title: `🌴 Ruxsatli dam (${leaveDays.size})`,
      items: [...leaveDays].sort().map((date) => ({ date, meta: 'Ruxsatli dam' })),
    },
    penalty: { title: `⚠️ Jarima kunlari (${penalties.length})`, items: penalties },
  }
}

function proveDay(date: DayKey, stays: readonly Stay[], workStart: string, workEnd: string, now: Date) {
  const [start, end] = [momentOn(date, workStart), momentOn(date, workEnd)]
  const lastMoment = parseYmd(addDays(date, 1)).getTime() - 1
  const arrivedAt = stays[0]?.from ?? start
  const lateMin = roundedMinutes(start.getTime(), arrivedAt.getTime())
  let [total, overtime] = [0, 0]
  for (const { from, to } of stays) {
    const until = Math.min((to ?? now).getTime(), lastMoment)
    total += roundedMinutes(from.getTime(), until)
    overtime += roundedMinutes(Math.max(from.getTime(), end.getTime()), until)
  }
  if (total > MOST_MINUTES) {
    overtime = Math.max(0, overtime - (total - MOST_MINUTES))
    total = MOST_MINUTES
  }
  return {
    date,
    lateMin,
    overtime,
    arrival: `Kelgan: ${clockTime(arrivedAt)}${lateMin > 0 ? ` (+${lateMin} daq)` : ''}`,
    times: `${clockTime(arrivedAt)} → ${clockTime(stays.at(-1)?.to ?? null) || '—'}`,
    hours: formatHoursMinutes(total) + (overtime > 0 ? ` · OT +${formatHoursMinutes(overtime)}` : ''),
  }
}
