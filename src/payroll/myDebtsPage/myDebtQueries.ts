import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'

const readLoans = (userId: string) =>
  backendClient
    .from('employee_loans')
    .select('id, miqdor, qoldiq, status, sabab, note, created_at, smena_sana, is_deleted, debt_source, source')
    .eq('user_id', userId)
    .eq('is_deleted', false)
    .order('created_at', { ascending: false })
    .order('id')

const readRepayments = (userId: string) =>
  backendClient
    .from('employee_debt_payments')
    .select('id, loan_id, amount, note, payment_date, created_at, source')
    .eq('user_id', userId)
    .order('created_at', { ascending: false })
    .order('id')

export const myLoansQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.myDebts(userId),
    queryFn: () => fetchAllPages((from, to) => readLoans(userId).range(from, to)),
    meta: { isKept: true },
  })

export const myRepaymentsQuery = (userId: string) =>
  queryOptions({
    queryKey: ['my-debt-payments', userId] as const,
    queryFn: () => fetchAllPages((from, to) => readRepayments(userId).range(from, to)),
    meta: { isKept: true },
  })

type Row<Read extends (userId: string) => PromiseLike<{ data: unknown[] | null }>> = NonNullable<Awaited<ReturnType<Read>>['data']>[number]
export type MyLoan = Row<typeof readLoans>
export type MyRepayment = Row<typeof readRepayments>
