import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { openFeed } from '#/core/query/changeFeed'
import { missedUntil } from '#/core/query/feedsFirst'
import { queryKeys } from '#/core/query/queryKeys'
import { invalidateKeys } from '#/core/query/tableKeys'
import { uuid } from '#/core/uuid'
import { type CashLedgerBalance, type CashLedgerEntry, summarizeLedger } from './secondCash'

type LedgerFilter = { branchId?: string | null; from?: DayKey; to?: DayKey }

/** The movements of one branch or of all, the newest first. */
const cashLedgerQuery = ({ branchId, from, to }: LedgerFilter) =>
  queryOptions({
    queryKey: queryKeys.cashLedger(branchId || 'all', from ?? '', to ?? ''),
    queryFn: ({ signal }) => readLedger({ branchId, from, to }, signal),
    staleTime: 30_000,
    meta: { isKept: branchId != null && from !== undefined && from === to },
  })

const readLedger = ({ branchId, from, to }: LedgerFilter, signal: AbortSignal): Promise<CashLedgerEntry[]> =>
  fetchAllPages(
    (first, last) => {
      let rows = backendClient.from('cash_ledger').select('*, note:about' as '*')
      if (branchId) rows = rows.eq('branch_id', branchId)
      if (from) rows = rows.gte('sana', from)
      if (to) rows = rows.lte('sana', to)
      return rows.order('occurred_at', { ascending: false }).order('id', { ascending: false }).range(first, last)
    },
    { signal },
  )

/** Only the last ones of a branch, for a page that shows few of its thousands. */
export const newestLedgerRowsQuery = (branchId: string, count: number) =>
  queryOptions({
    queryKey: queryKeys.cashLedger(branchId, 'newest', count),
    queryFn: async (): Promise<CashLedgerEntry[]> => {
      const rows = backendClient.from('cash_ledger').select('*').eq('branch_id', branchId)
      const { data } = await rows.order('occurred_at', { ascending: false }).order('id', { ascending: false }).limit(count).throwOnError()
      return data
    },
    staleTime: 30_000,
  })

const cashLedgerBalancesQuery = (branchId?: string | null) =>
  queryOptions({
    queryKey: queryKeys.cashLedgerBalances(branchId || 'all'),
    queryFn: async (): Promise<CashLedgerBalance[]> => {
      const balances = backendClient.from('cash_ledger_balances').select('*')
      const { data } = await (branchId ? balances.eq('branch_id', branchId) : balances).throwOnError()
      return data.map((row) => ({
        ...row,
        opening_balance: toAmount(row.opening_balance),
        current_balance: toAmount(row.current_balance),
        surplus_balance: toAmount(row.surplus_balance),
        closed_surplus: toAmount(row.closed_surplus),
        till: toAmount(row.till),
      }))
    },
    staleTime: 20_000,
  })

/** What lies in a branch's second cash now of all days but this one, which moves all the time. */
export const otherDaysCashQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.cashLedgerBalances(branchId, 'other-days', day),
    queryFn: async ({ signal }): Promise<number> => {
      const [movements, { data: tills }] = await Promise.all([
        readLedger({ branchId, from: day, to: day }, signal),
        backendClient.from('cash_ledger_balances').select('till').eq('branch_id', branchId).throwOnError(),
      ])
      return sumMoney([...tills.map(({ till }) => till), -summarizeLedger(movements).cashRemaining])
    },
    staleTime: 20_000,
    meta: { isKept: true },
  })

export type HandOverOfDay = {
  /** The branch paid out more than lay in its second cash that evening. */
  isShort: boolean
  handedOver: number
  /** Nothing of the day is left to hand over. */
  isSettled: boolean
}

/** What became of a day's second cash. The day alone cannot tell: earlier ones may have paid for it, or later ones have spent it. */
export const handOverOfDayQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.cashLedgerBalances(branchId, 'hand-over', day),
    queryFn: async (): Promise<HandOverOfDay> => {
      const asked = { _branch_id: branchId, _payment_type: 'uyga_pul', _from: day, _to: day }
      const { data } = await backendClient.rpc('inkassatsiya_kunlar', asked).throwOnError()
      return {
        isShort: data.some(({ holat }) => holat === 'minus'),
        handedOver: sumMoney(data.map(({ topshirilgan }) => topshirilgan)),
        isSettled: data.every(({ qoldiq }) => toAmount(qoldiq) === 0),
      }
    },
    staleTime: 20_000,
  })

export function useCashLedger(filter: LedgerFilter, enabled = true) {
  return useQuery({ ...cashLedgerQuery(filter), enabled })
}

export function useCashLedgerBalances(branchId?: string | null) {
  return useQuery(cashLedgerBalancesQuery(branchId))
}

/** The same as `useTill` tells, of several branches at once. */
export async function fetchTills(branchIds: readonly string[]): Promise<ReadonlyMap<string, number>> {
  if (branchIds.length === 0) return new Map()
  const { data } = await backendClient.from('cash_ledger_balances').select('branch_id, till').in('branch_id', branchIds).throwOnError()
  return new Map(data.map(({ branch_id, till }) => [branch_id, toAmount(till)]))
}

/** What lies in a branch's second cash, asked anew for each entry: the last one may have emptied it. */
export function useTill(branchId: string | null | undefined): number | undefined {
  const { data } = useQuery({ ...cashLedgerBalancesQuery(branchId), enabled: Boolean(branchId), staleTime: 0 })
  return branchId ? data?.[0]?.till : undefined
}

/** Reads the second cash again whenever the backend has written it. */
export function useCashLedgerLive(): void {
  const client = useQueryClient()
  useEffect(() => {
    const refreshBalances = () => invalidateKeys(client, [queryKeys.cashLedgerBalances()])
    const refreshAll = (at = performance.now()) => invalidateKeys(client, [queryKeys.cashLedger(), queryKeys.cashLedgerBalances()], { at })
    const channel = backendClient
      .channel(`cash-ledger-live-${uuid()}`)
      .on('postgres_changes', { event: '*', schema: 'public', table: 'cash_ledger' }, () => refreshAll())
      .on('postgres_changes', { event: '*', schema: 'public', table: 'cash_ledger_balances' }, refreshBalances)
    const refreshMissed = () => refreshAll(missedUntil('cash_ledger', 'cash_ledger_balances'))
    return openFeed(channel, refreshMissed, (error) => console.warn('cash_ledger realtime subscribe failed', error))
  }, [client])
}
