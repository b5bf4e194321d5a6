import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import type { SupplierType } from '../supplierDebt'
import { SupplierTransactionsList } from './SupplierTransactionsList'
import type { LedgerActions } from './useLedgerActions'
import { useReprint } from './useReprint'

type RecentOperationsProps = {
  suppliers: readonly Supplier[]
  rows: readonly SupplierTransaction[]
  type: SupplierType
  isDirector: boolean
  actions: LedgerActions
}

const MOST_ROWS = 20

/** The newest rows of all distributors of one variant, whatever the list above is narrowed to. */
export function RecentOperations({ suppliers, rows, type, isDirector, actions }: RecentOperationsProps) {
  const reprint = useReprint(suppliers, rows)
  const ofType = new Set(suppliers.filter(({ supplier_type }) => supplier_type === type).map(({ id }) => id))
  return (
    <section className="grid gap-3">
      <h2>Oxirgi operatsiyalar</h2>
      <SupplierTransactionsList
        transactions={rows.filter(({ supplier_id }) => ofType.has(supplier_id)).slice(0, MOST_ROWS)}
        isDirector={isDirector}
        onEdit={actions.editSupplierTransaction}
        onDelete={actions.deleteSupplierTransaction}
        {...reprint}
      />
    </section>
  )
}
