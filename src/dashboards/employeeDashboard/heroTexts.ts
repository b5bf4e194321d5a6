import { Moon, Sun, Sunrise, Sunset } from 'lucide-react'
import { workedMsBefore } from '#/attendance/workHours'
import { tashkentDate, tashkentParts, tashkentTime } from '#/core/tashkent'
import { MONTH_NAMES, WEEKDAY_NAMES } from '#/core/ui/calendarNames'

type Moment = number | string | Date

export function tashkentDateParts(moment: Moment) {
  const { year, month, day, hour } = tashkentParts(moment)
  return {
    ...{ year: Number(year), month: Number(month), day: Number(day), hour: Number(hour) },
    /** 0 is Sunday. */
    weekday: new Date(tashkentDate(moment)).getUTCDay(),
  }
}

export function greetingForHour(hour: number) {
  if (hour >= 5 && hour < 11) return { text: 'Xayrli tong', icon: Sunrise }
  if (hour >= 11 && hour < 17) return { text: 'Xayrli kun', icon: Sun }
  if (hour >= 17 && hour < 22) return { text: 'Xayrli kech', icon: Sunset }
  return { text: 'Xayrli tun', icon: Moon }
}

/** "Payshanba, 31-dekabr" */
export function heroDateText(moment: Moment): string {
  const { weekday, day, month } = tashkentDateParts(moment)
  return `${WEEKDAY_NAMES[weekday]}, ${day}-${MONTH_NAMES[month - 1]?.toLowerCase()}`
}

/** "4 soat 15 daq" */
export function formatWorkDuration(milliseconds: number): string {
  const minutes = Math.max(0, Math.floor(milliseconds / 60_000))
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60]
  if (hours === 0) return `${rest} daq`
  return rest === 0 ? `${hours} soat` : `${hours} soat ${rest} daq`
}

type Session = { user_id: string; keldim_vaqt: string; ketdim_vaqt: string | null }

/** Where the day's work stands. The sessions come the oldest first. */
export function describeWorkday(sessions: readonly Session[], now: number) {
  const [first] = sessions
  if (!first) return { tone: 'none', title: 'Bugun hali belgilanmagan', line: "Davomatga o'tish" } as const
  const open = sessions.findLast((session) => !session.ketdim_vaqt)
  const closedMs = workedMsBefore(open, sessions)
  if (!open) return { tone: 'done', title: 'Bugungi smena yakunlandi', line: `Jami: ${formatWorkDuration(closedMs)}` } as const
  const workedMs = closedMs + now - Date.parse(open.keldim_vaqt)
  return {
    tone: 'on',
    title: `Ishdasiz · ${tashkentTime(first.keldim_vaqt)} dan`,
    line: `Bugun: ${formatWorkDuration(workedMs)}`,
  } as const
}
