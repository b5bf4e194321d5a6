import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { isAtWork, workDaysOf } from '#/attendance/workDays'
import { backendClient } from '#/core/backend/client'
import { type DayKey, periodStart } from '#/core/days'
import { dayBounds, tashkentDate } from '#/core/tashkent'

export type MonthAttendanceStats = { workedDays: number; absentDays: number; lastAbsenceDate: DayKey | null }

/** The employee's current month until today. A failed read throws: it must not look like absence. */
export async function getMonthAttendanceStats(userId: string): Promise<MonthAttendanceStats> {
  const now = new Date()
  const today = tashkentDate(now)
  const range = { from: periodStart('month', today), to: today }
  const bounds = dayBounds(range.from, range.to)
  const [{ data: sessions }, termsOf] = await Promise.all([
    backendClient
      .from('attendance')
      .select('user_id, keldim_vaqt, ketdim_vaqt')
      .eq('user_id', userId)
      .gte('keldim_vaqt', bounds.from)
      .lte('keldim_vaqt', bounds.to)
      .throwOnError(),
    fetchStaffTerms(range, [userId]),
  ])
  const days = workDaysOf(sessions, range, termsOf({ user_id: userId }), now)
  const absences = days.filter(({ state }) => state === 'absent')
  return { workedDays: days.filter(isAtWork).length, absentDays: absences.length, lastAbsenceDate: absences.at(-1)?.date ?? null }
}

/** Read once, and kept as long as a screen shows it. */
export const monthAttendanceQuery = (userId: string) =>
  queryOptions({
    queryKey: ['requester-month', userId],
    queryFn: () => getMonthAttendanceStats(userId),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
