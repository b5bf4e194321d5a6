import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { readStaffPay } from '#/core/session/staffPay'
import { dayBounds } from '#/core/tashkent'

const fetchEmployee = async (id: string) => {
  const profile = backendClient.from('profiles').select('*, branches:branch_id(nom)').eq('id', id)
  const [{ data }, pays] = await Promise.all([profile.maybeSingle().throwOnError(), readStaffPay()])
  return data && { ...data, baza_maosh: pays.get(id)?.baza_maosh }
}
export type EmployeeProfile = NonNullable<Awaited<ReturnType<typeof fetchEmployee>>>

/** By the id of the profile, not of the account. Null when there is nobody, or nobody whom the user may see. */
export const employeeQuery = (id: string) =>
  queryOptions({ queryKey: ['employee-profile', id], queryFn: () => fetchEmployee(id), staleTime: 0 })

/** The stays at work that began on these days. */
export function fetchSessions(userId: string, firstDay: DayKey, lastDay: DayKey) {
  const { from: first, to: last } = dayBounds(firstDay, lastDay)
  return fetchAllPages((from, to) =>
    backendClient
      .from('attendance')
      .select('user_id, keldim_vaqt, ketdim_vaqt')
      .eq('user_id', userId)
      .gte('keldim_vaqt', first)
      .lte('keldim_vaqt', last)
      .order('keldim_vaqt')
      .order('id')
      .range(from, to),
  )
}

async function fetchRecords(userId: string, year: string) {
  const [sessions, termsOf, payments, loans, collected, repayments, bonuses] = await Promise.all([
    fetchSessions(userId, `${year}-01-01`, `${year}-12-31`),
    fetchStaffTerms({ from: `${year}-01-01`, to: `${year}-12-31` }, [userId]),
    fetchAllPages((from, to) =>
      backendClient
        .from('salary_payments')
        .select('paid_amount, bonus, jarima, payment_date')
        .eq('user_id', userId)
        .eq('is_deleted', false)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient
        .from('employee_loans')
        .select('miqdor, qoldiq, status, debt_source')
        .eq('user_id', userId)
        .eq('is_deleted', false)
        .order('id')
        .range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient.from('client_debt_payments').select('amount').eq('paid_by', userId).order('id').range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient.from('employee_debt_payments').select('payment_date').eq('user_id', userId).order('id').range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient
        .from('employee_bonuses')
        .select('id, amount, note, created_at')
        .eq('user_id', userId)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    ),
  ])
  return { sessions, terms: termsOf({ user_id: userId }), payments, loans, collected, repayments, bonuses }
}
export type EmployeeRecords = Awaited<ReturnType<typeof fetchRecords>>

/** What the figures of a person are made of: all of it, or a failure. Another day reads it anew. */
export const employeeRecordsQuery = (userId: string, today: DayKey) =>
  queryOptions({
    queryKey: ['employee-records', userId, today],
    queryFn: () => fetchRecords(userId, today.slice(0, 4)),
    enabled: userId !== '',
  })
