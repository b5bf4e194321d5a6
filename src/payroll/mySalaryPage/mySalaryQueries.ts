/*
 * Builds the react-query options for one employee's view of his own wages. The first query asks
 * the backend to add cycles, then runs five reads side by side and hands them on as one object.
 * The second reads location logs for the session ids its caller passes, so it depends on sessions
 * that are already loaded. Both use a stale time of zero, so cached data can be shown at once but
 * counts as out of date.
 */
import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, logFailure, withTimeout } from '#/core/backend/requests'
import { addDays, todayYmd } from '#/core/days'

/** Older sessions than these no longer count in the days of old cycles. */
const MOST_SESSIONS = 1000
const MOST_LOGS = 2000

export const mySalaryQuery = (userId: string) =>
  queryOptions({ queryKey: ['my-salary', userId] as const, queryFn: () => readSalary(userId), staleTime: 0, meta: { isKept: true } })

async function readSalary(userId: string) {
  // The backend adds the cycles that have begun since. Without them there are still the older ones.
  await withTimeout(backendClient.rpc('ensure_salary_cycles').throwOnError()).catch((error) => logFailure('ensure_salary_cycles', error))
  // The cycle call is awaited first so that this select can see the rows it adds. Its failure is
  // only logged, but a rejection of one of these five reads fails the whole query. Payments come
  // in pages, and the second order by id keeps rows with the same created_at from changing places
  // between pages.
  const [cycles, payments, bonuses, sessions, termsOf] = await Promise.all([
    backendClient
      .from('salary_cycles')
      .select('id, cycle_no, cycle_start, cycle_end, base_salary, marked_paid, kind')
      .eq('user_id', userId)
      .eq('is_deleted', false)
      .order('cycle_start', { ascending: false })
      .throwOnError(),
    fetchAllPages((from, to) =>
      backendClient
        .from('salary_payments')
        .select('id, cycle_id, paid_amount, jami_maosh, jarima, loan_deduction, payment_type, created_at')
        .eq('user_id', userId)
        .eq('is_deleted', false)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
    backendClient.from('employee_bonuses').select('amount, created_at').eq('user_id', userId).throwOnError(),
    backendClient
      .from('attendance')
      .select('id, user_id, keldim_vaqt, ketdim_vaqt')
      .eq('user_id', userId)
      .order('keldim_vaqt', { ascending: false })
      .limit(MOST_SESSIONS)
      .throwOnError(),
    // Every cycle that has begun ends within a month.
    fetchStaffTerms({ from: '2000-01-01', to: addDays(todayYmd(), 31) }, [userId]),
  ])
  return {
    cycles: cycles.data,
    payments,
    bonuses: bonuses.data,
    sessions: sessions.data,
    terms: termsOf({ user_id: userId }),
  }
}

/**
 * Derived from the return value, so a changed select reaches the users of this type by itself.
 */
export type SalaryRead = Awaited<ReturnType<typeof readSalary>>

/** Where the employee was during the sessions of one day. */
export const locationLogsQuery = (userId: string, sessionIds: readonly string[]) =>
  queryOptions({
    queryKey: ['my-salary-locations', userId, sessionIds] as const,
    queryFn: async () => {
      const logs = backendClient.from('attendance_location_logs').select('created_at, is_inside_radius').eq('user_id', userId)
      return (await logs.in('attendance_id', sessionIds).limit(MOST_LOGS).throwOnError()).data
    },
    staleTime: 0,
  })
