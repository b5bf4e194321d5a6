import type { SupabaseClient } from '@supabase/supabase-js'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { SupplierTxTotalRow } from './supplierDebt'

/** The sums of the whole ledger by distributor and kind. The rows themselves take their place where the backend cannot sum them. */
export async function fetchSupplierTxTotals(): Promise<SupplierTxTotalRow[]> {
  const { data: totals, error } = await (backendClient as SupabaseClient).rpc('supplier_tx_totals')
  if (!error && Array.isArray(totals)) return totals
  return fetchAllPages(
    (from, to) =>
      backendClient.from('supplier_transactions').select('supplier_id, miqdor, tur').eq('is_deleted', false).order('id').range(from, to),
    { pageSize: 1000 },
  )
}
