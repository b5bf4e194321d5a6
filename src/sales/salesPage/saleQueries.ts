import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import type { SalePayload, SaleReturn } from '#/core/offline/pendingSales'
import { queryKeys } from '#/core/query/queryKeys'
import { paidByBranch, waitingExpensesQuery } from '../cash/waitingExpenses'
import { findWaitingSale, waitingSalesQuery } from '../cash/waitingSales'
import { SALE_COLUMNS, type SaleValues } from '../saleFields'

export type SaleWithAuthor = Database['public']['Tables']['sales']['Row'] & { ism: string }

/** What else the branch has entered for the day. Null for what could not be read. */
const dayContextQuery = (branchId: string, date: DayKey) =>
  queryOptions({
    queryKey: queryKeys.dashboard('salesTodayContext', { branchId, date }),
    queryFn: async () => {
      const ofTheDay = { branch_id: branchId, sana: date }
      // Of the expenses an employee reads all but what his colleagues are paid: the sum stands in the ledger.
      const spent = backendClient.from('cash_ledger').select('direction, amount').match(ofTheDay)
      const payments = backendClient.from('supplier_transactions').select('miqdor').match(ofTheDay)
      const [ledger, expenses, suppliers] = await Promise.all([
        spent.in('category', ['expense', 'doctor_bonus']),
        backendClient.from('expenses').select('client_event_id').match(ofTheDay),
        payments.eq('tur', 'tolov').eq('is_deleted', false),
      ])
      return { spent: ledger.data, expenses: expenses.data, payments: suppliers.data }
    },
  })

/** The day's expenses, also those that wait on the phone, and its payments to distributors; undefined for what could not be read. */
export function useDayContext(branchId: string, date: DayKey) {
  const { data } = useQuery({ ...dayContextQuery(branchId, date), enabled: branchId !== '' })
  const { data: waiting = [] } = useQuery(waitingExpensesQuery)
  // The backend may have one of them nevertheless: only its answer got lost.
  const isStored = (id: string) => data?.expenses?.some(({ client_event_id }) => client_event_id === id)
  const unsent = paidByBranch(waiting, branchId).filter(({ id, row }) => row.sana === date && !isStored(id))
  const spent = data?.spent?.map(({ direction, amount }) => (direction === 'out' ? amount : -amount))
  return {
    expenses: spent && data?.expenses ? sumMoney([...spent, ...unsent.map(({ row }) => row.miqdor)]) : undefined,
    supplier: data?.payments ? sumMoney(data.payments.map(({ miqdor }) => miqdor)) : undefined,
  }
}

/** What a branch has taken in on a day; null as long as nobody has entered it. */
export const daySaleQuery = (branchId: string, date: DayKey) =>
  queryOptions({
    queryKey: queryKeys.sales({ scope: 'day', branchId, date }),
    meta: { isKept: true },
    queryFn: async () => {
      const ofTheDay = backendClient.from('sales').select(SALE_COLUMNS).match({ branch_id: branchId, sana: date, is_deleted: false })
      return (await ofTheDay.maybeSingle().throwOnError()).data
    },
    enabled: branchId !== '' && date !== '',
  })

type EnteredDay = {
  /** The backend has said that there is none. */
  isFree?: boolean
  sale?: SaleValues
  /** As long as the sale is on this phone alone, its author can put it right. */
  unsent?: SalePayload
  /** It may wait longer than its sale. */
  unsentReturn?: SaleReturn
}

/** The day's sale once it is entered. */
export function useEnteredSale(branchId: string, day: DayKey): EnteredDay {
  const { data: stored } = useQuery(daySaleQuery(branchId, day))
  const { data: waitingSales = [] } = useQuery(waitingSalesQuery)
  const waiting = findWaitingSale(waitingSales, branchId, day)
  const unsentReturn = waiting?.customerReturn
  if (stored) return { sale: stored, unsentReturn }
  if (!waiting || waiting.isBeingSaved) return { isFree: stored === null }
  return { sale: waiting.row, unsent: waiting.isSaleStored ? undefined : waiting, unsentReturn }
}

/** The newest sales that the user may see, with the names of those who entered them. */
export const salesHistoryQuery = queryOptions({
  queryKey: queryKeys.sales({ scope: 'all', uid: null }),
  meta: { isKept: true },
  queryFn: async (): Promise<SaleWithAuthor[]> => {
    const newest = backendClient.from('sales').select('*').eq('is_deleted', false).order('created_at', { ascending: false }).limit(50)
    const { data: sales } = await newest.throwOnError()
    const authors = [...new Set(sales.map((sale) => sale.user_id))]
    const { data: profiles } = await backendClient.from('profiles').select('user_id, ism').in('user_id', authors)
    const names = new Map(profiles?.map((profile) => [profile.user_id, profile.ism]))
    return sales.map((sale) => ({ ...sale, ism: names.get(sale.user_id) || '—' }))
  },
})
