import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { parseYmd, periodStart, todayYmd } from '#/core/days'
import { type QueryHead, queryKeys } from '#/core/query/queryKeys'
import type { ClientCreditLimit, ClientDebt, ClientDebtPayment } from '../clientDebts'

const PAGE_SIZE = 1000
/** At least so many payments are read, and all of the month. */
const FEWEST_PAYMENTS = 2000

export type PaymentsRead = {
  payments: ClientDebtPayment[]
  /** Older ones were left out. */
  isCut: boolean
}
/** The text that goes with figures from which older repayments are missing. */
export const describeCut = ({ payments, isCut }: PaymentsRead): string | undefined =>
  isCut ? `Faqat eng yangi ${payments.length} ta to'lov hisoblangan` : undefined

export type ClientLimit = Pick<ClientCreditLimit, 'id' | 'branch_id' | 'client_key' | 'limit_amount' | 'note' | 'is_blocked'>

/** Who owes must be known without a network too. */
const meta = { isKept: true }

/** All debts that the user may read, the newest first. */
export const debtsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'page' }),
  meta,
  queryFn: async ({ signal }): Promise<ClientDebt[]> => {
    const debts = await fetchAllPages((from, to) => backendClient.from('client_debts').select('*').order('id').range(from, to), {
      pageSize: PAGE_SIZE,
      signal,
    })
    return debts.sort((a, b) => (a.created_at < b.created_at ? 1 : a.created_at > b.created_at ? -1 : 0))
  },
})

/** The newest repayments. */
export const paymentsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'payments' }),
  meta,
  queryFn: async ({ signal }): Promise<PaymentsRead> => {
    const monthStart = parseYmd(periodStart('month', todayYmd())).getTime()
    const payments: ClientDebtPayment[] = []
    while (true) {
      signal.throwIfAborted()
      const { data } = await backendClient
        .from('client_debt_payments')
        .select('*')
        .order('created_at', { ascending: false })
        .order('id')
        .range(payments.length, payments.length + PAGE_SIZE - 1)
        .throwOnError()
      payments.push(...data)
      if (data.length < PAGE_SIZE) return { payments, isCut: false }
      const oldest = Date.parse(data.at(-1)?.created_at ?? '')
      if (payments.length >= FEWEST_PAYMENTS && oldest < monthStart) return { payments, isCut: true }
    }
  },
})

/** Limits and blocks of clients. */
export const limitsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'limits' }),
  meta,
  queryFn: ({ signal }): Promise<ClientLimit[]> =>
    fetchAllPages(
      (from, to) =>
        backendClient
          .from('client_credit_limits')
          .select('id, branch_id, client_key, limit_amount, note, is_blocked')
          .order('id')
          .range(from, to),
      { pageSize: PAGE_SIZE, signal },
    ),
})

export type DebtStaff = Pick<Database['public']['Tables']['profiles']['Row'], 'user_id' | 'ism' | 'branch_id' | 'credit_limit' | 'telefon'>

export const debtStaffQuery = queryOptions({
  queryKey: queryKeys.profilesLite('debts'),
  queryFn: async (): Promise<DebtStaff[]> => {
    const { data } = await backendClient
      .from('profiles')
      .select('user_id, ism, branch_id, credit_limit, telefon')
      .order('ism')
      .throwOnError()
    return data
  },
})

/** What a debt or a repayment changes: they move the second cash too. */
export const CREDIT_HEADS: readonly QueryHead[] = ['clientDebts', 'clientDebtLedger', 'dashboard', 'cash_ledger', 'cash_ledger_balances']
