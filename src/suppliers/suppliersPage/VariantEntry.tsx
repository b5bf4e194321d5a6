import type { UseQueryResult } from '@tanstack/react-query'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { joinReads, type Read } from '#/core/query/joinReads'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierTxTotalRow, type SupplierType, supplierBalances } from '../supplierDebt'
import { SupplierVariantChooser } from './SupplierVariantChooser'
import { variantStats } from './supplierLists'

type VariantEntryProps = {
  suppliersQuery: UseQueryResult<Supplier[]>
  sums: Read<readonly SupplierTxTotalRow[]>
  onSelect: (mode: 'type1' | 'type2') => void
}

/** The way in: each variant has a list of its own. */
export function VariantEntry({ suppliersQuery, sums, onSelect }: VariantEntryProps) {
  return (
    <>
      <PageHeader title="Distribyutorlar" beside={<ModuleGuideButton moduleKey="suppliers" />} detail="Distribyutor turini tanlang" />
      <Loaded
        query={joinReads({ suppliers: suppliersQuery, rows: sums })}
        waiting={<CardSkeletons heights={['h-59', 'h-59']} className="md:grid-cols-2" />}
      >
        {(read) => <VariantTotals {...read} onSelect={onSelect} />}
      </Loaded>
    </>
  )
}

type VariantTotalsProps = Pick<VariantEntryProps, 'onSelect'> & { suppliers: readonly Supplier[]; rows: readonly SupplierTxTotalRow[] }

function VariantTotals({ suppliers, rows, onSelect }: VariantTotalsProps) {
  const balances = supplierBalances(suppliers, rows)
  const statsOf = (type: SupplierType) => variantStats(suppliers, balances, type)
  return <SupplierVariantChooser type1Stats={statsOf('debt_only')} type2Stats={statsOf('expense_based')} onSelect={onSelect} />
}
