import type { UseQueryResult } from '@tanstack/react-query'
import { Banknote, FileSpreadsheet, PackagePlus, Undo2 } from 'lucide-react'
import type { Read } from '#/core/query/joinReads'
import { useBranchNames } from '#/core/query/referenceData'
import { ActionRow } from '#/core/ui/ActionRow'
import { Badge } from '#/core/ui/Badge'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierTxKind, type SupplierTxTotalRow, supplierBalance } from '../supplierDebt'
import type { EntryKind } from './entryDialog'
import { SupplierLedger } from './SupplierLedger'
import { SupplierSummaryCards } from './SupplierSummaryCards'
import type { LedgerActions } from './useLedgerActions'
import { VariantBadge } from './VariantBadge'

type SupplierDetailProps = {
  supplier: Supplier
  sums: Read<readonly SupplierTxTotalRow[]>
  ledger: UseQueryResult<SupplierTransaction[]>
  tab: SupplierTxKind
  onTab: (tab: SupplierTxKind) => void
  isDirector: boolean
  actions: LedgerActions
  onBack: () => void
  onEntry: (kind: EntryKind) => void
  onStatement: () => void
  onViewDocument: (row: SupplierTransaction) => void
}

export function SupplierDetail({ supplier, sums, ledger, onBack, onEntry, onStatement, ...view }: SupplierDetailProps) {
  const branchNames = useBranchNames()
  const { nom, telefon, izoh, branch_id, supplier_type, archived_at } = supplier
  return (
    <>
      <PageHeader
        title={
          <>
            {nom} <VariantBadge type={supplier_type} /> {archived_at && <Badge>📦 Arxiv</Badge>}
          </>
        }
        detail={[telefon, izoh, branch_id && `📍 ${branchNames.get(branch_id) ?? '—'}`].filter(Boolean).join(' · ')}
        onBack={onBack}
      />
      {!archived_at && (
        <ActionRow
          actions={[
            { label: 'Excel Akt-Sverka', icon: FileSpreadsheet, onClick: onStatement },
            { label: 'Tovar kelishi', icon: PackagePlus, onClick: () => onEntry('goods') },
            { label: 'Qaytarish', icon: Undo2, onClick: () => onEntry('return') },
            { label: "To'lov", icon: Banknote, onClick: () => onEntry('payment') },
          ]}
        />
      )}
      <Loaded query={sums}>{(totals) => <SupplierSummaryCards {...supplierBalance(supplier, totals)} />}</Loaded>
      <Loaded query={ledger} failedTitle="Operatsiyalar yuklanmadi">
        {(rows) => <SupplierLedger supplier={supplier} rows={rows} {...view} />}
      </Loaded>
    </>
  )
}
