import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, readInGroups } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { shiftDayFilter } from '#/sales/smena'
import type { LedgerReferences } from './dailyReport'

const FRESH_MS = 30_000

export const daySalesQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.dailyReportSales(branchId, day),
    queryFn: async () => {
      const sales = backendClient.from('sales').select(`${REGISTER_COLUMNS}, qora_kassa, uyga_pul, ortiqcha_summa`)
      return (await sales.match({ branch_id: branchId, sana: day, is_deleted: false }).throwOnError()).data
    },
    staleTime: FRESH_MS,
  })

const readByIds = async <Row>(ids: readonly string[], readGroup: (ids: readonly string[]) => PromiseLike<{ data: Row[] }>) =>
  (await readInGroups(ids, readGroup)).flatMap(({ data }) => data)

/** The records behind the day's movements. Where there are none, nothing is asked. */
async function loadDailyReportDetails({ expenses, supplierPayments, loans }: LedgerReferences) {
  const [expenseRows, paymentRows, loanRows] = await Promise.all([
    readByIds(expenses, (ids) => backendClient.from('expenses').select('id, turi, sabab, miqdor').in('id', ids).throwOnError()),
    readByIds(supplierPayments, (ids) =>
      backendClient.from('supplier_transactions').select('id, miqdor, sabab, invoice_number, suppliers(nom)').in('id', ids).throwOnError(),
    ),
    readByIds(loans, (ids) =>
      backendClient.from('employee_loans').select('id, user_id, sabab, created_at, smena_sana').in('id', ids).throwOnError(),
    ),
  ])
  return { expenses: expenseRows, supplierPayments: paymentRows, loans: loanRows }
}

export const detailsQuery = (branchId: string, day: DayKey, references: LedgerReferences) =>
  queryOptions({
    queryKey: queryKeys.dailyReportDetails(branchId, day, references),
    queryFn: () => loadDailyReportDetails(references),
    staleTime: FRESH_MS,
  })

/** Distributors paid from other money than the branch's second cash. */
export const externalPaymentsQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.dailyReportDetails('external', branchId, day),
    queryFn: async () => {
      const payments = backendClient
        .from('supplier_transactions')
        .select('id, miqdor, sabab, invoice_number, payment_source, suppliers(nom)')
      const ofTheDay = payments.match({ branch_id: branchId, sana: day, tur: 'tolov', is_deleted: false })
      return (await ofTheDay.in('payment_source', ['click', 'director']).throwOnError()).data
    },
    staleTime: FRESH_MS,
  })

export const directorLoansQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.dailyReportDetails('director-loans', branchId, day),
    queryFn: ({ signal }) =>
      fetchAllPages(
        (first, last) =>
          backendClient
            .from('employee_loans')
            .select('id, user_id, miqdor, sabab')
            .match({ branch_id: branchId, source: 'director', is_deleted: false })
            // Ordinary loans have no `debt_source`, which is not the same as another one.
            .or('debt_source.is.null,debt_source.neq.initial')
            .or(shiftDayFilter(day))
            .order('id')
            .range(first, last),
        { signal },
      ),
    staleTime: FRESH_MS,
  })

/** What customers paid back, and what they took on credit: after the day's sale that belongs to the next shift. */
export const clientDebtsQuery = (branchId: string, day: DayKey, { credits }: Pick<LedgerReferences, 'credits'>) =>
  queryOptions({
    queryKey: queryKeys.dailyReportDetails('client-debts', branchId, day, credits),
    queryFn: async () => {
      const [payments, debts] = await Promise.all([
        backendClient
          .from('client_debt_payments')
          .select('id, amount, payment_method, paid_by, received_by_employee_id, created_at, client_debts(client_name)')
          .match({ branch_id: branchId, payment_date: day })
          .order('created_at')
          .throwOnError(),
        readByIds(credits, (ids) =>
          backendClient
            .from('client_debts')
            .select('id, client_name, amount, employee_id, created_by_employee_id, created_at')
            .in('id', ids)
            .order('created_at')
            .throwOnError(),
        ),
      ])
      return { payments: payments.data, debts }
    },
    staleTime: FRESH_MS,
  })
