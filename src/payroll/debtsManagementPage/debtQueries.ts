import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'

/** The loans of everybody whom the reader may see, the newest first. */
export const staffLoansQuery = queryOptions({
  queryKey: queryKeys.managerDebts(),
  queryFn: () => fetchAllPages((from, to) => readLoans().range(from, to), { pageSize: 1000 }),
})

const readLoans = () =>
  backendClient
    .from('employee_loans')
    .select('id, user_id, branch_id, miqdor, qoldiq, status, sabab, note, created_at, smena_sana, is_deleted, debt_source, source')
    .eq('is_deleted', false)
    .order('created_at', { ascending: false })
    .order('id')

export const staffRepaymentsQuery = queryOptions({
  queryKey: ['mgr-debt-payments'] as const,
  queryFn: () => fetchAllPages((from, to) => readRepayments().range(from, to), { pageSize: 1000 }),
})

const readRepayments = () =>
  backendClient
    .from('employee_debt_payments')
    .select('id, loan_id, user_id, branch_id, amount, note, payment_date, created_at, created_by, source, salary_payment_id')
    .order('created_at', { ascending: false })
    .order('id')

export type StaffLoan = Awaited<ReturnType<NonNullable<typeof staffLoansQuery.queryFn>>>[number]
export type StaffRepayment = Awaited<ReturnType<NonNullable<typeof staffRepaymentsQuery.queryFn>>>[number]
