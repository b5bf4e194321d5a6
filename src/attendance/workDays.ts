import type { DateRange, DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { dailyWorkSummary, type WorkDaySummary } from './workHours'
import { type Absence, absenceOn, lateMinutes, listDays, type WorkTerms } from './workTerms'

type Session = { user_id: string; keldim_vaqt: string; ketdim_vaqt: string | null }

export type WorkDay = {
  date: DayKey
  state: 'worked' | 'late' | Absence
  /** "09:05", or empty. */
  checkIn: string
  /** Also when it was after midnight; empty while he is at work. */
  checkOut: string
  lateMin: number
  workedMin: number
  /** Undefined for a day on which he was not there at all. */
  summary: WorkDaySummary | undefined
}

/** How somebody's days went, from his own sessions. Who came was at work, also on a day of leave or rest. */
export function workDaysOf(sessions: readonly Session[], range: DateRange, terms: WorkTerms, now: Date): WorkDay[] {
  const summaries = new Map(dailyWorkSummary(sessions, now).map((summary) => [summary.day, summary]))
  const arrivals = groupBy(sessions, ({ keldim_vaqt }) => tashkentDate(keldim_vaqt))
  return listDays(range).map((date) => {
    const absence = absenceOn(date, terms, now)
    const summary = summaries.get(date)
    const workedMin = summary?.creditedMinutes ?? 0
    const own = [...(arrivals.get(date) ?? [])].sort((a, b) => Date.parse(a.keldim_vaqt) - Date.parse(b.keldim_vaqt))
    const [first, last] = [own[0], own.at(-1)]
    if (!first || !last) {
      // Whose night ended on a day off has not worked on it, and of any other day he is not absent.
      const state = summary && ['absent', 'future'].includes(absence) ? 'worked' : absence
      return { date, state, checkIn: '', checkOut: '', lateMin: 0, workedMin, summary }
    }
    const lateMin = lateMinutes(first.keldim_vaqt, terms)
    const isOpen = own.some(({ ketdim_vaqt }) => !ketdim_vaqt)
    return {
      date,
      state: lateMin > 0 ? 'late' : 'worked',
      checkIn: tashkentTime(first.keldim_vaqt),
      checkOut: isOpen || !last.ketdim_vaqt ? '' : tashkentTime(last.ketdim_vaqt),
      lateMin,
      workedMin,
      summary,
    }
  })
}

export const isAtWork = ({ state }: WorkDay): boolean => state === 'worked' || state === 'late'
export const countDays = (days: readonly WorkDay[], state: WorkDay['state']): number => days.filter((day) => day.state === state).length
