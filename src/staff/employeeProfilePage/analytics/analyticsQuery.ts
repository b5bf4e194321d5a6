import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { dayBounds } from '#/core/tashkent'
import { fetchSessions } from '../profileQueries'

async function fetchAnalytics(userId: string, { from, to }: DateRange) {
  const bounds = dayBounds(from, to)
  const [sessions, termsOf, repayments, bonuses, payouts] = await Promise.all([
    fetchSessions(userId, from, to),
    fetchStaffTerms({ from, to }, [userId]),
    fetchAllPages((first, last) =>
      backendClient
        .from('employee_debt_payments')
        .select('payment_date')
        .eq('user_id', userId)
        .gte('payment_date', from)
        .lte('payment_date', to)
        .order('id')
        .range(first, last),
    ),
    fetchAllPages((first, last) =>
      backendClient
        .from('employee_bonuses')
        .select('amount, note, created_at')
        .eq('user_id', userId)
        .gte('created_at', bounds.from)
        .lte('created_at', bounds.to)
        .order('id')
        .range(first, last),
    ),
    fetchAllPages((first, last) =>
      backendClient
        .from('motivation_payouts')
        .select('amount, sana, motivation_campaigns(medicine_name)')
        .eq('employee_id', userId)
        .eq('is_deleted', false)
        .gte('sana', from)
        .lte('sana', to)
        .order('id')
        .range(first, last),
    ),
  ])
  return { sessions, terms: termsOf({ user_id: userId }), repayments, bonuses, payouts }
}
export type AnalyticsRecords = Awaited<ReturnType<typeof fetchAnalytics>>

export const employeeAnalyticsQuery = (userId: string, days: DateRange) =>
  queryOptions({
    queryKey: ['employee-analytics', userId, days.from, days.to],
    queryFn: () => fetchAnalytics(userId, days),
    refetchOnMount: 'always', // payments that were made or cancelled a moment ago
  })
