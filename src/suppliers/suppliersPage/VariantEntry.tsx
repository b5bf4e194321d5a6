import type { UseQueryResult } from '@tanstack/react-query'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierType, supplierBalances } from '../supplierDebt'
import { SupplierVariantChooser } from './SupplierVariantChooser'
import { variantStats } from './supplierLists'

type VariantEntryProps = {
  suppliersQuery: UseQueryResult<Supplier[]>
  ledger: UseQueryResult<SupplierTransaction[]>
  onSelect: (mode: 'type1' | 'type2') => void
}

/** The way in: each variant has a list of its own. */
export function VariantEntry({ suppliersQuery, ledger, onSelect }: VariantEntryProps) {
  return (
    <>
      <PageHeader title="Distribyutorlar" beside={<ModuleGuideButton moduleKey="suppliers" />} detail="Distribyutor turini tanlang" />
      <Loaded query={suppliersQuery}>
        {(suppliers) => <Loaded query={ledger}>{(rows) => <VariantTotals suppliers={suppliers} rows={rows} onSelect={onSelect} />}</Loaded>}
      </Loaded>
    </>
  )
}

type VariantTotalsProps = Pick<VariantEntryProps, 'onSelect'> & { suppliers: readonly Supplier[]; rows: readonly SupplierTransaction[] }

function VariantTotals({ suppliers, rows, onSelect }: VariantTotalsProps) {
  const balances = supplierBalances(suppliers, rows)
  const statsOf = (type: SupplierType) => variantStats(suppliers, balances, type)
  return <SupplierVariantChooser type1Stats={statsOf('debt_only')} type2Stats={statsOf('expense_based')} onSelect={onSelect} />
}
