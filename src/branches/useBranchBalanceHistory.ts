import { infiniteQueryOptions, queryOptions, useInfiniteQuery, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useAuth } from '#/core/session/useAuth'
import { BALANCE_LOG_COLUMNS, type BalanceEvent, type BalanceLogRow, type BranchBalanceLog, canViewBranchBalance } from './branchBalance'

const FRESH_MS = 30_000
const PAGE_SIZE = 100
/** The same test as `isCountedLog`. */
const COUNTED = 'type.not.in.(transfer_in,transfer_out),transfer_status.eq.approved'
/** "_" stands for whichever apostrophe the note was written with. */
const INVENTORY_NOTE = 'Qo_lda tahrirlash%'

type Scope = { scope: string; branchId: string; from: DayKey; to: DayKey }

/** All entries of the branch that count; callers add their period and order. */
function branchBalanceLogs<Columns extends string>(branchId: string, columns: Columns) {
  return backendClient.from('branch_asset_logs').select(columns).eq('branch_id', branchId).eq('is_deleted', false).or(COUNTED)
}

/** In the order in which the balances follow from each other: what is entered late, or for the next shift, counts on its own day. */
function newestFirst<Logs extends { order(column: string, options: { ascending: boolean }): Logs }>(logs: Logs): Logs {
  const descending = { ascending: false }
  return logs.order('sana', descending).order('created_at', descending).order('id', descending)
}

async function readPriorBalance(branchId: string, from: DayKey, signal: AbortSignal): Promise<number | null> {
  const earlier = branchBalanceLogs(branchId, 'balance_after').lt('sana', from)
  const { data } = await newestFirst(earlier).limit(1).abortSignal(signal).throwOnError()
  return data[0]?.balance_after ?? null
}

export const balancePeriodQuery = ({ scope, branchId, from, to }: Scope) =>
  queryOptions({
    queryKey: queryKeys.assetDetails(scope, { branchId, from, to, view: 'summary' }),
    queryFn: async ({ signal }): Promise<{ rows: BalanceLogRow[]; priorBalance: number | null }> => {
      const readPage = (first: number, last: number) =>
        branchBalanceLogs(branchId, BALANCE_LOG_COLUMNS)
          .gte('sana', from)
          .lte('sana', to)
          .order('sana')
          .order('created_at')
          .order('id')
          .range(first, last)
          .abortSignal(signal)
      const [rows, priorBalance] = await Promise.all([fetchAllPages(readPage, { signal }), readPriorBalance(branchId, from, signal)])
      return { rows, priorBalance }
    },
    staleTime: FRESH_MS,
  })

async function readHistoryPage({ branchId, from, to }: Scope, event: BalanceEvent, offset: number): Promise<BranchBalanceLog[]> {
  let logs = branchBalanceLogs(branchId, '*').gte('sana', from).lte('sana', to)
  if (event === 'inventory') logs = logs.eq('type', 'adjust').like('note', INVENTORY_NOTE)
  else if (event === 'adjust') logs = logs.eq('type', 'adjust').or(`note.is.null,note.not.like.${INVENTORY_NOTE}`)
  else if (event !== 'all') logs = logs.eq('type', event)
  return (
    await newestFirst(logs)
      .range(offset, offset + PAGE_SIZE - 1)
      .throwOnError()
  ).data
}

export const balanceHistoryQuery = (scope: Scope, event: BalanceEvent) =>
  infiniteQueryOptions({
    queryKey: queryKeys.assetDetails(scope.scope, { branchId: scope.branchId, from: scope.from, to: scope.to, event, view: 'history' }),
    queryFn: ({ pageParam }) => readHistoryPage(scope, event, pageParam),
    initialPageParam: 0,
    getNextPageParam: (lastPage, _, offset) => (lastPage.length === PAGE_SIZE ? offset + PAGE_SIZE : undefined),
    staleTime: FRESH_MS,
  })

/** Part of the keys: nobody finds what was read for somebody else. */
export function useBalanceScope(): string {
  const { user, profile } = useAuth()
  return [user?.id, profile?.role, profile?.branch_id].map((part) => part ?? '').join(':')
}

/** The entries of a period: `period` has all of them for `summarizeBalanceLogs`, `pages` the chosen ones, the newest first. */
export function useBranchBalanceHistory(branchId: string, from: DayKey, to: DayKey, event: BalanceEvent = 'all') {
  const { profile } = useAuth()
  const scope = useBalanceScope()
  const asked = { scope, branchId, from, to }
  const enabled = canViewBranchBalance(profile?.role, profile?.branch_id, branchId)
  const keys = [queryKeys.assetDetails(scope)] as const
  useRealtimeTable('branch_asset_logs', keys, { filter: `branch_id=eq.${branchId}` })
  useRealtimeTable('branch_assets', keys, { filter: `branch_id=eq.${branchId}` })
  return {
    period: useQuery({ ...balancePeriodQuery(asked), enabled }),
    pages: useInfiniteQuery({ ...balanceHistoryQuery(asked, event), enabled }),
  }
}
