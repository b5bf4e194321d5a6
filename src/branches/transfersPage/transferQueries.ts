import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, withTimeout } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { periodMoments } from '../reserve/reservePeriod'
import { isWaiting, type PendingTransferItem, pairTransferLogs, TRANSFER_COLUMNS, type TransferPair } from './transferModel'

const KEPT_MS = 5 * 60_000
const PAGE = { pageSize: 1000 }

export const TRANSFER_LOGS_KEY = ['branch-transfer-logs']
export const PENDING_TRANSFERS_KEY = ['branch-transfer-pending']

const transferLogs = () =>
  backendClient.from('branch_asset_logs').select(TRANSFER_COLUMNS).in('type', ['transfer_in', 'transfer_out']).eq('is_deleted', false)

export const transfersQuery = (days: DateRange) =>
  queryOptions({
    queryKey: [...TRANSFER_LOGS_KEY, days],
    queryFn: async ({ signal }): Promise<TransferPair[]> => {
      const { from, to } = periodMoments(days)
      // What is entered while the pages are read comes behind them.
      const readPage = (first: number, last: number) =>
        transferLogs().gte('created_at', from).lte('created_at', to).order('created_at').order('id').range(first, last).abortSignal(signal)
      return pairTransferLogs(await fetchAllPages(readPage, { ...PAGE, signal }))
    },
    staleTime: 30_000,
    gcTime: KEPT_MS,
    placeholderData: keepPreviousData,
  })

/** Of any day. The receiver's row tells both sides, also to the sender. */
export const pendingTransfersQuery = queryOptions({
  queryKey: PENDING_TRANSFERS_KEY,
  queryFn: async ({ signal }): Promise<PendingTransferItem[]> => {
    const readPage = (first: number, last: number) =>
      transferLogs()
        .eq('type', 'transfer_in')
        .eq('transfer_status', 'pending')
        .order('created_at')
        .order('id')
        .range(first, last)
        .abortSignal(signal)
    return pairTransferLogs(await fetchAllPages(readPage, { ...PAGE, signal })).filter(isWaiting)
  },
  staleTime: 15_000,
  gcTime: KEPT_MS,
})

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** The transfer to which a printed code leads; null when there is none that the user may see. */
export const linkedTransferQuery = (id: string | null) =>
  queryOptions({
    queryKey: [...TRANSFER_LOGS_KEY, 'linked', id],
    queryFn: async (): Promise<TransferPair | null> => {
      const { data } = await transferLogs().or(`transfer_group_id.eq.${id},id.eq.${id}`).throwOnError()
      return pairTransferLogs(data)[0] ?? null
    },
    // Anybody can write an address.
    enabled: id !== null && UUID.test(id),
  })

/** `current_balance` is null where the user may not see it. */
export type TransferTarget = { branch_id: string; nom: string; is_initialized: boolean; current_balance: number | null }

export const transferTargetsQuery = queryOptions({
  queryKey: ['transfer-targets'],
  queryFn: async (): Promise<TransferTarget[]> => {
    const { data } = await withTimeout(backendClient.rpc('get_transfer_targets').throwOnError())
    if (!Array.isArray(data)) throw new Error('get_transfer_targets answered no list')
    return data
  },
  staleTime: 0,
  // The branches that the page knows serve as well.
  retry: false,
})
