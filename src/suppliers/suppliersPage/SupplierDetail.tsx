import type { UseQueryResult } from '@tanstack/react-query'
import { Banknote, PackagePlus, Undo2 } from 'lucide-react'
import { useBranchNames } from '#/core/query/referenceData'
import { ActionRow } from '#/core/ui/ActionRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import type { SupplierTxKind } from '../supplierDebt'
import type { EntryKind } from './entryDialog'
import { SupplierLedger } from './SupplierLedger'
import type { LedgerActions } from './useLedgerActions'
import { VariantBadge } from './VariantBadge'

type SupplierDetailProps = {
  supplier: Supplier
  ledger: UseQueryResult<SupplierTransaction[]>
  tab: SupplierTxKind
  onTab: (tab: SupplierTxKind) => void
  isDirector: boolean
  actions: LedgerActions
  onBack: () => void
  onEntry: (kind: EntryKind) => void
}

export function SupplierDetail({ supplier, ledger, onBack, onEntry, ...view }: SupplierDetailProps) {
  const branchNames = useBranchNames()
  const { nom, telefon, izoh, branch_id, supplier_type } = supplier
  return (
    <>
      <PageHeader
        title={
          <>
            {nom} <VariantBadge type={supplier_type} />
          </>
        }
        detail={[telefon, izoh, branch_id && `📍 ${branchNames.get(branch_id) ?? '—'}`].filter(Boolean).join(' · ')}
        onBack={onBack}
      />
      <ActionRow
        actions={[
          { label: 'Tovar kelishi', icon: PackagePlus, onClick: () => onEntry('goods') },
          { label: 'Qaytarish', icon: Undo2, onClick: () => onEntry('return') },
          { label: "To'lov", icon: Banknote, onClick: () => onEntry('payment') },
        ]}
      />
      <Loaded query={ledger}>{(rows) => <SupplierLedger supplier={supplier} rows={rows} {...view} />}</Loaded>
    </>
  )
}
