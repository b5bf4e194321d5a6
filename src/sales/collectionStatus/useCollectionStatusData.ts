import { useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DayKey, todayYmd } from '#/core/days'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useCashLedgerBalances, useCashLedgerLive } from '../useCashLedger'

const WINDOW_DAYS = 366
const FRESH_MS = 30_000
const PAGE = { pageSize: 1000 }

const collectionsKey = (branchId?: string) => ['collection-widget', 'collections', branchId ?? 'all'] as const

/** Takings and hand-overs of the last 366 days, and what the second cash holds now; of every branch without an id. */
export function useCollectionStatusData(branchId?: string) {
  useRealtimeTable('cash_collections', [collectionsKey(branchId)])
  useCashLedgerLive()
  const sales = useQuery({
    queryKey: ['collection-widget', 'sales', branchId ?? 'all'],
    queryFn: () => readTakings(branchId, addDays(todayYmd(), -WINDOW_DAYS)),
    staleTime: FRESH_MS,
  })
  const collections = useQuery({
    queryKey: collectionsKey(branchId),
    queryFn: () => readCollections(branchId, addDays(todayYmd(), -WINDOW_DAYS)),
    staleTime: FRESH_MS,
  })
  return { sales, collections, balances: useCashLedgerBalances(branchId) }
}

/** What distributors were paid out of Click is nobody's to hand over any more. */
async function readTakings(branchId: string | undefined, since: DayKey) {
  const [sales, payments] = await Promise.all([
    fetchAllPages((first, last) => {
      const rows = backendClient.from('sales').select('naxt, click, qora_kassa').eq('is_deleted', false).gte('sana', since)
      return (branchId ? rows.eq('branch_id', branchId) : rows).order('id').range(first, last)
    }, PAGE),
    fetchAllPages((first, last) => {
      const paid = backendClient.from('supplier_transactions').select('miqdor').eq('tur', 'tolov').eq('payment_source', 'click')
      const rows = paid.eq('is_deleted', false).gte('sana', since)
      return (branchId ? rows.eq('branch_id', branchId) : rows).order('id').range(first, last)
    }, PAGE),
  ])
  return [...sales, ...payments.map(({ miqdor }) => ({ naxt: 0, click: -miqdor, qora_kassa: 0 }))]
}

/** Only what was handed over for days since then. A hand-over that began before counts with its later days. */
async function readCollections(branchId: string | undefined, since: DayKey) {
  const ofBranch = { is_deleted: false, ...(branchId && { branch_id: branchId }) }
  const [whole, older] = await Promise.all([
    fetchAllPages((first, last) => {
      const rows = backendClient.from('cash_collections').select('payment_type, amount').match(ofBranch)
      return rows.gte('period_start', since).order('id').range(first, last)
    }, PAGE),
    fetchAllPages((first, last) => {
      const rows = backendClient.from('cash_collections').select('id, payment_type').match(ofBranch)
      return rows.lt('period_start', since).gte('period_end', since).order('id').range(first, last)
    }, PAGE),
  ])
  if (older.length === 0) return whole
  const types = new Map(older.map(({ id, payment_type }) => [id, payment_type]))
  const days = await fetchAllPages(
    (first, last) =>
      backendClient
        .from('cash_collection_days')
        .select('collection_id, amount')
        .in('collection_id', [...types.keys()])
        .gte('sana', since)
        .order('collection_id')
        .order('sana')
        .range(first, last),
    PAGE,
  )
  return [...whole, ...days.map(({ collection_id, amount }) => ({ payment_type: types.get(collection_id) ?? '', amount }))]
}
