import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { BALANCE_LOG_COLUMNS, type BalanceLogRow, byTime } from '../branchBalance'
import { periodMoments } from '../reserve/reservePeriod'
import type { TransferRow } from './reserveRules'

const FRESH_MS = 30_000
const KEPT_MS = 5 * 60_000
export const RESERVE_LOG_KEY = ['branch-asset-logs-summary']
export const TRANSFER_PREVIEW_KEY = ['transfer-preview']

/** Everything that happened to the reserves in these days, the newest first. */
export const reserveLogsQuery = (days: DateRange) =>
  queryOptions({
    queryKey: [...RESERVE_LOG_KEY, days],
    queryFn: async ({ signal }): Promise<BalanceLogRow[]> => {
      const { from, to } = periodMoments(days)
      // What is entered while the pages are read comes behind them.
      const readPage = (first: number, last: number) =>
        backendClient
          .from('branch_asset_logs')
          .select(BALANCE_LOG_COLUMNS)
          .eq('is_deleted', false)
          .gte('created_at', from)
          .lte('created_at', to)
          .order('created_at')
          .order('id')
          .range(first, last)
          .abortSignal(signal)
      return (await fetchAllPages(readPage, { pageSize: 1000, signal })).sort(byTime).reverse()
    },
    staleTime: FRESH_MS,
    gcTime: KEPT_MS,
    placeholderData: keepPreviousData,
  })

/** The newest transfers of a branch, or of all. */
export const transferPreviewQuery = (branchId: string | undefined) =>
  queryOptions({
    queryKey: [...TRANSFER_PREVIEW_KEY, branchId ?? 'all'],
    queryFn: async (): Promise<TransferRow[]> => {
      const transfers = backendClient
        .from('branch_asset_logs')
        .select('id, branch_id, counterparty_branch_id, type, amount, created_at, transfer_status')
        .in('type', ['transfer_in', 'transfer_out'])
        .eq('is_deleted', false)
        // Neither refused nor given back: the rows have no room to say so.
        .or('transfer_status.is.null,transfer_status.in.(pending,approved)')
      const own = branchId === undefined ? transfers : transfers.eq('branch_id', branchId)
      return (await own.order('created_at', { ascending: false }).limit(20).throwOnError()).data
    },
    staleTime: FRESH_MS,
    gcTime: KEPT_MS,
  })
