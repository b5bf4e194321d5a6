import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { isAtWork, workDaysOf } from '#/attendance/workDays'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, readInGroups } from '#/core/backend/requests'
import { type DayKey, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { dayBounds, tashkentDate } from '#/core/tashkent'

export type MonthAttendanceStats = { workedDays: number; absentDays: number; lastAbsenceDate: DayKey | null }

/** The current month of these employees until today. A failed read throws: it must not look like absence. */
async function readMonths(userIds: readonly string[]) {
  const now = new Date()
  const today = tashkentDate(now)
  const range = { from: periodStart('month', today), to: today }
  const bounds = dayBounds(range.from, range.to)
  const readSessions = (group: readonly string[]) =>
    fetchAllPages((first, last) => {
      const sessions = backendClient.from('attendance').select('user_id, keldim_vaqt, ketdim_vaqt').in('user_id', group)
      return sessions.gte('keldim_vaqt', bounds.from).lte('keldim_vaqt', bounds.to).order('id').range(first, last)
    })
  const [groups, termsOf] = await Promise.all([readInGroups(userIds, readSessions), fetchStaffTerms(range, userIds)])
  const sessionsOf = groupBy(groups.flat(), ({ user_id }) => user_id)
  return (user_id: string): MonthAttendanceStats => {
    const days = workDaysOf(sessionsOf.get(user_id) ?? [], range, termsOf({ user_id }), now)
    const absences = days.filter(({ state }) => state === 'absent')
    return { workedDays: days.filter(isAtWork).length, absentDays: absences.length, lastAbsenceDate: absences.at(-1)?.date ?? null }
  }
}

const asked: string[] = []
let months: ReturnType<typeof readMonths>

/** Each request on a screen asks for its author. Those that ask together are answered by one read. */
export async function getMonthAttendanceStats(userId: string): Promise<MonthAttendanceStats> {
  if (asked.push(userId) === 1) months = new Promise((done) => setTimeout(done)).then(() => readMonths(asked.splice(0)))
  return (await months)(userId)
}

/** Read once, and kept as long as a screen shows it. */
export const monthAttendanceQuery = (userId: string) =>
  queryOptions({
    queryKey: ['requester-month', userId],
    queryFn: () => getMonthAttendanceStats(userId),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
