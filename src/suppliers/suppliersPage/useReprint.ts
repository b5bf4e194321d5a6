import { toAmount } from '#/core/money'
import { useBranchNames } from '#/core/query/referenceData'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import {
  downloadSupplierReceipt,
  loadReceiptParts,
  printSupplierReceipt,
  receiptTotals,
  type SupplierReceiptData,
} from '../ledger/supplierReceipt'
import type { Supplier } from '../ledger/supplierWrites'
import { supplierBalance } from '../supplierDebt'

/** Receipts of listed rows. They show what is owed now, not what was owed on their day. */
export function useReprint(suppliers: readonly Supplier[], rows: readonly SupplierTransaction[]) {
  const branchNames = useBranchNames()

  async function loadReprint(row: SupplierTransaction): Promise<SupplierReceiptData> {
    const supplier = suppliers.find(({ id }) => id === row.supplier_id)
    return {
      supplierName: supplier?.nom ?? '',
      // A distributor that all branches share has none of his own.
      branchName: branchNames.get(supplier?.branch_id ?? row.branch_id ?? '') ?? '—',
      amount: toAmount(row.miqdor),
      date: row.sana,
      comment: row.sabab ?? '',
      type: row.tur,
      ...receiptTotals(supplierBalance(supplier ?? { id: row.supplier_id }, rows)),
      ...(await loadReceiptParts(row)),
    }
  }

  return {
    onPrint: async (row: SupplierTransaction) => printSupplierReceipt(await loadReprint(row)),
    onDownload: async (row: SupplierTransaction) => downloadSupplierReceipt(await loadReprint(row)),
  }
}
