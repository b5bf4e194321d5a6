import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import { useSupplierChoices } from '../ledger/useSupplierChoices'
import type { SupplierType } from '../supplierDebt'
import { ReturnsSection } from './ReturnsSection'
import { SupplierTransactionsList } from './SupplierTransactionsList'
import type { LedgerActions } from './useLedgerActions'
import { useReprint } from './useReprint'

type RecentOperationsProps = {
  suppliers: readonly Supplier[]
  /** Those of the list above, among which the returns can be narrowed. */
  found: readonly Supplier[]
  rows: readonly SupplierTransaction[]
  type: SupplierType
  isDirector: boolean
  actions: LedgerActions
  onViewDocument: (row: SupplierTransaction) => void
}

const MOST_ROWS = 20

/** The newest rows and all returns of one variant, whatever the list above is narrowed to. */
export function RecentOperations({ suppliers, found, rows, type, isDirector, actions, onViewDocument }: RecentOperationsProps) {
  const reprint = useReprint(suppliers, rows)
  const ofType = useSupplierChoices(suppliers.filter(({ supplier_type }) => supplier_type === type))
  // The branch of a row is the one that has paid, and may be another than that of the distributor.
  const names = new Map(ofType.map(({ value, label }) => [value, label]))
  const own = rows.flatMap((row) => {
    const nom = names.get(row.supplier_id)
    return nom === undefined ? [] : { ...row, suppliers: { nom } }
  })
  return (
    <>
      <section className="grid gap-3">
        <h2>Oxirgi operatsiyalar</h2>
        <SupplierTransactionsList
          transactions={own.slice(0, MOST_ROWS)}
          isDirector={isDirector}
          onEdit={actions.editSupplierTransaction}
          onDelete={actions.deleteSupplierTransaction}
          onViewDocument={onViewDocument}
          {...reprint}
        />
      </section>
      <section className="grid gap-3">
        <h2>Qaytarilgan tovarlar hisoboti</h2>
        <ReturnsSection rows={own} suppliers={found} isDirector={isDirector} actions={actions} />
      </section>
    </>
  )
}
