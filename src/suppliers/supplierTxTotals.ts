import type { SupabaseClient } from '@supabase/supabase-js'
import { backendClient } from '#/core/backend/client'
import { fetchRowsById } from '#/core/backend/requests'
import type { SupplierTxTotalRow } from './supplierDebt'

/** The sums of the whole ledger by distributor and kind, added up by the backend. */
export async function readSupplierTxTotals(): Promise<SupplierTxTotalRow[]> {
  const { data: totals } = await (backendClient as SupabaseClient).rpc('supplier_tx_totals').throwOnError()
  if (!Array.isArray(totals)) throw new Error('supplier_tx_totals: no list')
  return totals
}

/** The same; where the backend cannot sum them, the rows themselves take their place. */
export const fetchSupplierTxTotals = (): Promise<SupplierTxTotalRow[]> =>
  readSupplierTxTotals().catch(() =>
    fetchRowsById(() => backendClient.from('supplier_transactions').select('id, supplier_id, miqdor, tur').eq('is_deleted', false)),
  )
