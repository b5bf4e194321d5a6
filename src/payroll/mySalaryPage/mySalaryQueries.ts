import { queryOptions } from '@tanstack/react-query'
import { fetchLeaves } from '#/attendance/staffTerms'
import { TERMS_COLUMNS, USUAL_TERMS, workTermsOf } from '#/attendance/workTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, logFailure, withTimeout } from '#/core/backend/requests'
import { tashkentDate } from '#/core/tashkent'

/** Older sessions than these no longer count in the days of old cycles. */
const MOST_SESSIONS = 1000
const MOST_LOGS = 2000
const EVER = { from: '2000-01-01', to: '2999-12-31' }

export const mySalaryQuery = (userId: string) =>
  queryOptions({ queryKey: ['my-salary', userId] as const, queryFn: () => readSalary(userId), staleTime: 0, meta: { isKept: true } })

async function readSalary(userId: string) {
  // The backend adds the cycles that have begun since. Without them there are still the older ones.
  await withTimeout(backendClient.rpc('ensure_salary_cycles').throwOnError()).catch((error) => logFailure('ensure_salary_cycles', error))
  const [cycles, payments, bonuses, sessions, profile, leaves] = await Promise.all([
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
    backendClient.from('profiles').select(TERMS_COLUMNS).eq('user_id', userId).maybeSingle().throwOnError(),
    fetchLeaves(EVER, [userId]),
  ])
  return {
    cycles: cycles.data,
    payments,
    bonuses: bonuses.data,
    sessions: sessions.data,
    terms: profile.data ? workTermsOf(profile.data, leaves) : USUAL_TERMS,
    accountSince: profile.data ? tashkentDate(profile.data.created_at) : undefined,
  }
}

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
