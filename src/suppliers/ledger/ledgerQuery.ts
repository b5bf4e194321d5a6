import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchRowsById } from '#/core/backend/requests'
import { putRows, type RenewRows } from '#/core/query/changedRows'
import { isWatched } from '#/core/query/changeFeed'
import { queryClient } from '#/core/query/queryClient'
import { queryKeys, staleTimeForQueryKey } from '#/core/query/queryKeys'
import { readSupplierTxTotals } from '../supplierTxTotals'
import { byTime } from './byTime'

/** Without the signatures: each takes some 100 kB. */
const SUPPLIER_TX_COLUMNS =
  'id, supplier_id, miqdor, sana, tur, sabab, created_at, created_by, branch_id, invoice_number, return_reason, return_type, payment_source, is_deleted, supplier_type_at_time, last_edited_at, last_edited_by, last_edit_reason, ustama_foiz'

/** Stands for a signature that is stored but was not loaded. */
export const LAZY_SIGNATURE_MARKER = '__lazy_signature__'

function readRows(supplierId: string | null) {
  const rows = backendClient.from('supplier_transactions').select(`${SUPPLIER_TX_COLUMNS}, suppliers:supplier_id(nom)`)
  const live = rows.eq('is_deleted', false)
  return supplierId ? live.eq('supplier_id', supplierId) : live
}

function readSignedIds(supplierId: string | null) {
  const signed = backendClient.from('supplier_transactions').select('id').eq('is_deleted', false).not('tasdiqlash_imzo', 'is', null)
  return supplierId ? signed.eq('supplier_id', supplierId) : signed
}

type Rows = Awaited<ReturnType<typeof readRows>>['data']
type LedgerRow = NonNullable<Rows>[number]

/** The newest entry first. */
function listLedger(rows: readonly LedgerRow[], signed: readonly { id: string }[]) {
  const signedIds = new Set(signed.map(({ id }) => id))
  return rows.map((row) => ({ ...row, tasdiqlash_imzo: signedIds.has(row.id) ? LAZY_SIGNATURE_MARKER : null }))
}

export type SupplierTransaction = ReturnType<typeof listLedger>[number]

const newestFirst = (rows: SupplierTransaction[]) => rows.sort((one, other) => byTime(other, one) || (one.id < other.id ? -1 : 1))

/** The ledger of one distributor, or of all. */
async function loadSupplierTransactions(supplierId: string | null, signal: AbortSignal): Promise<SupplierTransaction[]> {
  const [rows, signed] = await Promise.all([
    fetchRowsById(() => readRows(supplierId), { signal }),
    fetchRowsById(() => readSignedIds(supplierId), { signal }),
  ])
  return newestFirst(listLedger(rows, signed))
}

const renewRowsOf =
  (supplierId: string | null): RenewRows<SupplierTransaction[]> =>
  async (list, { table, ids }) => {
    // A distributor names his rows, and his branch decides who sees them.
    if (table !== 'supplier_transactions') return undefined
    const [rows, signed] = await Promise.all([
      readRows(supplierId).in('id', ids).throwOnError(),
      readSignedIds(supplierId).in('id', ids).throwOnError(),
    ])
    return newestFirst(putRows(list, ids, listLedger(rows.data, signed.data)))
  }

/** So long the ledger of one distributor is followed after it was left. The rows of all hold it anyway. */
const LEFT_MS = 60_000

export const supplierTxQuery = (supplierId: string | null) =>
  queryOptions({
    queryKey: queryKeys.supplierTx({ supplierId }),
    queryFn: ({ signal }) => loadSupplierTransactions(supplierId, signal),
    meta: { renewRows: renewRowsOf(supplierId) },
    // The rows of all distributors hold those of each one, but not the other way round. They stay until newer ones have come.
    initialData: () =>
      supplierId
        ? queryClient
            .getQueryData<SupplierTransaction[]>(queryKeys.supplierTx({ supplierId: null }))
            ?.filter((row) => row.supplier_id === supplierId)
        : undefined,
    initialDataUpdatedAt: 0,
    ...(supplierId !== null && { gcTime: LEFT_MS }),
    // Back from a distributor, the page does not read again what it has followed meanwhile.
    staleTime: ({ queryKey, state }) =>
      state.dataUpdatedAt > 0 && isWatched('supplier_transactions') ? Number.POSITIVE_INFINITY : staleTimeForQueryKey(queryKey),
  })

/** What all rows add up to, long before they have come. */
export const supplierSumsQuery = queryOptions({
  queryKey: queryKeys.supplierBalances('sums'),
  queryFn: readSupplierTxTotals,
  // The rows are on their way.
  retry: false,
})

/** The picture behind a listed row's `tasdiqlash_imzo`; read once. Throws when it cannot be read. */
export async function loadLazySignature(id: string, value: string | null): Promise<string | null> {
  if (value !== LAZY_SIGNATURE_MARKER) return value || null
  return queryClient.fetchQuery({
    queryKey: ['supplierSignature', id],
    queryFn: async () => {
      const rows = backendClient.from('supplier_transactions').select('tasdiqlash_imzo').eq('id', id)
      return (await rows.maybeSingle().throwOnError()).data?.tasdiqlash_imzo ?? null
    },
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  })
}
