import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchRowsById } from '#/core/backend/requests'
import { parseYmd, periodStart, todayYmd } from '#/core/days'
import { putRows, type RenewRows, sortNewestFirst } from '#/core/query/changedRows'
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

type ClientLimit = Pick<ClientCreditLimit, 'id' | 'branch_id' | 'client_key' | 'limit_amount' | 'note' | 'is_blocked'>

/** Who owes must be known without a network too. */
const isKept = true

/** Without the ids of attempts: no figure needs them, and they are a third of what is sent. */
const DEBT_COLUMNS =
  'id, branch_id, client_name, phone, address, notes, amount, paid_amount, remaining_amount, debt_date, due_date, status, source_type, employee_id, created_by_employee_id, photo_url, voice_url, last_payment_at, created_at'
const PAYMENT_COLUMNS = 'id, debt_id, branch_id, amount, payment_method, paid_by, received_by_employee_id, payment_date, note, created_at'

const selectDebts = () => backendClient.from('client_debts').select(DEBT_COLUMNS)
const renewDebts: RenewRows<ClientDebt[]> = async (debts, { table, ids }) => {
  // A repayment changes its debt too, and that is told by itself.
  if (table !== 'client_debts') return debts
  const { data } = await selectDebts().in('id', ids).throwOnError()
  return sortNewestFirst(putRows(debts, ids, data))
}

/** All debts that the user may read, the newest first. */
export const debtsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'page' }),
  meta: { isKept, renewRows: renewDebts },
  queryFn: async ({ signal }) => sortNewestFirst(await fetchRowsById(selectDebts, { signal })),
})

/** Those on which something is owed: a handful, which add up to the same sums long before all debts have come. */
export const openDebtsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'open' }),
  meta: { isKept },
  queryFn: async ({ signal }) => sortNewestFirst(await fetchRowsById(() => selectDebts().neq('remaining_amount', 0), { signal })),
})

const selectPayments = () => backendClient.from('client_debt_payments').select(PAYMENT_COLUMNS)
/** Those behind the last known one: by its place in the list, one that comes or goes meanwhile would shift them. */
const selectOlder = (last?: ClientDebtPayment) =>
  last
    ? selectPayments().or(`created_at.lt."${last.created_at}",and(created_at.eq."${last.created_at}",id.gt.${last.id})`)
    : selectPayments()
const isBeforeMonth = (payment: ClientDebtPayment | undefined) =>
  Date.parse(payment?.created_at ?? '') < parseYmd(periodStart('month', todayYmd())).getTime()

const renewPayments: RenewRows<PaymentsRead> = async ({ payments, isCut }, { table, ids }) => {
  const column = table === 'client_debts' ? 'debt_id' : 'id'
  const { data } = await selectPayments().in(column, ids).throwOnError()
  const oldest = payments.at(-1)?.created_at ?? ''
  const found = isCut ? data.filter(({ created_at }) => created_at >= oldest) : data
  const gone = payments.filter((payment) => ids.includes(payment[column])).map(({ id }) => id)
  const renewed = sortNewestFirst(putRows(payments, gone, found))
  if (!isCut) return { payments: renewed, isCut }
  // What was deleted leaves room for older ones, which nobody has read.
  const newest = renewed.slice(0, payments.length)
  return newest.length === payments.length && isBeforeMonth(newest.at(-1)) ? { payments: newest, isCut } : undefined
}

/** The newest repayments. */
export const paymentsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'payments' }),
  meta: { isKept, renewRows: renewPayments },
  queryFn: async ({ signal }): Promise<PaymentsRead> => {
    const payments: ClientDebtPayment[] = []
    while (true) {
      signal.throwIfAborted()
      const { data } = await selectOlder(payments.at(-1))
        .order('created_at', { ascending: false })
        .order('id')
        .limit(PAGE_SIZE)
        .throwOnError()
      payments.push(...data)
      if (data.length < PAGE_SIZE) return { payments, isCut: false }
      if (payments.length >= FEWEST_PAYMENTS && isBeforeMonth(data.at(-1))) return { payments, isCut: true }
    }
  },
})

/** Limits and blocks of clients. */
export const limitsQuery = queryOptions({
  queryKey: queryKeys.clientDebts({ scope: 'limits' }),
  meta: { isKept },
  queryFn: ({ signal }): Promise<ClientLimit[]> =>
    fetchRowsById(() => backendClient.from('client_credit_limits').select('id, branch_id, client_key, limit_amount, note, is_blocked'), {
      signal,
    }),
})

type DebtStaff = Pick<Database['public']['Tables']['profiles']['Row'], 'user_id' | 'ism' | 'branch_id' | 'credit_limit' | 'telefon'>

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

/** What a debt or a repayment changes besides the book: they move the second cash too. */
export const CREDIT_HEADS: readonly QueryHead[] = ['clientDebtLedger', 'dashboard', 'cash_ledger', 'cash_ledger_balances']
