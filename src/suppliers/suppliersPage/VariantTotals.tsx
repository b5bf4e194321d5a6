import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierType, supplierBalances } from '../supplierDebt'
import { SupplierVariantChooser } from './SupplierVariantChooser'
import { variantStats } from './supplierLists'

type VariantTotalsProps = {
  suppliers: readonly Supplier[]
  rows: readonly SupplierTransaction[]
  onSelect: (mode: 'type1' | 'type2') => void
}

export function VariantTotals({ suppliers, rows, onSelect }: VariantTotalsProps) {
  const balances = supplierBalances(suppliers, rows)
  const statsOf = (type: SupplierType) => variantStats(suppliers, balances, type)
  return <SupplierVariantChooser type1Stats={statsOf('debt_only')} type2Stats={statsOf('expense_based')} onSelect={onSelect} />
}
