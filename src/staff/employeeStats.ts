import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { addDays, type DayKey, formatYmd, parseYmd, periodStart, todayYmd } from '#/core/days'
import { expectedSince, expectedUntil, leaveDaysOf, listDays } from './expectedDays'
import { fetchLeaves } from './workTerms'

export type MonthAttendanceStats = { workedDays: number; absentDays: number; lastAbsenceDate: DayKey | null }

/**
 * The employee's current month until today. Nobody has to come on a Sunday, on leave, or before he was hired. A failed read throws: it must
 * not look like absence.
 */
export async function getMonthAttendanceStats(userId: string): Promise<MonthAttendanceStats> {
  const today = todayYmd()
  const firstDay = periodStart('month', today)
  const [{ data }, { data: person }, leaves] = await Promise.all([
    backendClient
      .from('attendance')
      .select('keldim_vaqt')
      .eq('user_id', userId)
      .gte('keldim_vaqt', parseYmd(firstDay).toISOString())
      .lt('keldim_vaqt', parseYmd(addDays(today, 1)).toISOString())
      .throwOnError(),
    backendClient.from('profiles').select('hired_at, work_start_time').eq('user_id', userId).maybeSingle().throwOnError(),
    fetchLeaves({ from: firstDay, to: today }, [userId]),
  ])
  const worked = new Set(data.map(({ keldim_vaqt }) => formatYmd(new Date(keldim_vaqt))))
  const leaveDays = leaveDaysOf(leaves)
  const expected = { from: expectedSince(firstDay, person?.hired_at), to: expectedUntil(new Date(), person?.work_start_time ?? '') }
  const absences = listDays(expected).filter((day) => parseYmd(day).getDay() !== 0 && !worked.has(day) && !leaveDays.has(day))
  return { workedDays: worked.size, absentDays: absences.length, lastAbsenceDate: absences.at(-1) ?? null }
}

/** Read once, and kept as long as a screen shows it. */
export const monthAttendanceQuery = (userId: string) =>
  queryOptions({
    queryKey: ['requester-month', userId],
    queryFn: () => getMonthAttendanceStats(userId),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
