import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { queryClient } from '#/core/query/queryClient'
import { queryKeys } from '#/core/query/queryKeys'
import { byTime } from './byTime'

/** Without the signatures: each takes some 100 kB. */
const SUPPLIER_TX_COLUMNS =
  'id, supplier_id, miqdor, sana, tur, sabab, created_at, created_by, branch_id, invoice_number, return_reason, return_type, payment_source, is_deleted, supplier_type_at_time, last_edited_at, last_edited_by, last_edit_reason, ustama_foiz'

/** Stands for a signature that is stored but was not loaded. */
export const LAZY_SIGNATURE_MARKER = '__lazy_signature__'

const PAGE_SIZE = 1000

function readRows(supplierId: string | null) {
  const rows = backendClient.from('supplier_transactions').select(`${SUPPLIER_TX_COLUMNS}, suppliers:supplier_id(nom)`)
  const live = rows.eq('is_deleted', false)
  return supplierId ? live.eq('supplier_id', supplierId) : live
}

function readSignedIds(supplierId: string | null) {
  const signed = backendClient.from('supplier_transactions').select('id').eq('is_deleted', false).not('tasdiqlash_imzo', 'is', null)
  return supplierId ? signed.eq('supplier_id', supplierId) : signed
}

/** The ledger of one distributor, or of all, the newest entry first. */
async function loadSupplierTransactions(supplierId: string | null, signal: AbortSignal) {
  const [rows, signed] = await Promise.all([
    fetchAllPages((from, to) => readRows(supplierId).order('id').range(from, to), { pageSize: PAGE_SIZE, signal }),
    fetchAllPages((from, to) => readSignedIds(supplierId).order('id').range(from, to), { pageSize: PAGE_SIZE, signal }),
  ])
  const signedIds = new Set(signed.map(({ id }) => id))
  return rows
    .sort((one, other) => byTime(other, one))
    .map((row) => ({ ...row, tasdiqlash_imzo: signedIds.has(row.id) ? LAZY_SIGNATURE_MARKER : null }))
}

export type SupplierTransaction = Awaited<ReturnType<typeof loadSupplierTransactions>>[number]

export const supplierTxQuery = (supplierId: string | null) =>
  queryOptions({
    queryKey: queryKeys.supplierTx({ supplierId }),
    queryFn: ({ signal }) => loadSupplierTransactions(supplierId, signal),
    // The rows of all distributors hold those of each one, but not the other way round. They stay until newer ones have come.
    initialData: () =>
      supplierId
        ? queryClient
            .getQueryData<SupplierTransaction[]>(queryKeys.supplierTx({ supplierId: null }))
            ?.filter((row) => row.supplier_id === supplierId)
        : undefined,
    initialDataUpdatedAt: 0,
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
