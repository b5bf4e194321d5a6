import type { UseQueryResult } from '@tanstack/react-query'
import { Banknote, ClipboardList, FileSpreadsheet, PackagePlus, Plus, Truck, Undo2 } from 'lucide-react'
import type { Read } from '#/core/query/joinReads'
import { ActionRow } from '#/core/ui/ActionRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import type { SupplierTxTotalRow } from '../supplierDebt'
import type { EntryKind, NamedBranch } from './entryDialog'
import { RecentOperations } from './RecentOperations'
import { SupplierFilterBar } from './SupplierFilterBar'
import { SupplierList } from './SupplierList'
import type { SupplierFilter } from './supplierLists'
import type { LedgerActions } from './useLedgerActions'

type VariantListProps = {
  isRegister: boolean
  suppliers: readonly Supplier[]
  /** Those that the filter leaves. */
  found: readonly Supplier[]
  sums: Read<readonly SupplierTxTotalRow[]>
  ledger: UseQueryResult<SupplierTransaction[]>
  isDirector: boolean
  branches: readonly NamedBranch[]
  filter: SupplierFilter
  onFilter: (filter: SupplierFilter) => void
  actions: LedgerActions
  onBack: () => void
  onOpen: (supplier: Supplier) => void
  /** Without a distributor: a new one. */
  onEdit: (supplier?: Supplier) => void
  onArchive: (supplier: Supplier) => void
  onEntry: (kind: EntryKind) => void
  onStatement: () => void
  onViewDocument: (row: SupplierTransaction) => void
}

const HEADERS = {
  debt_only: {
    icon: ClipboardList,
    variant: '1-Variant',
    detail: "Tovar va fakturalarni ro'yxatga olish — xarajat va aylanmaga ta'sir qilmaydi",
  },
  expense_based: { icon: Truck, variant: '2-Variant', detail: 'Tovar kelishi avtomatik xarajatga yoziladi' },
}

/** The distributors of one variant, and their newest operations. */
export function VariantList(props: VariantListProps) {
  const {
    isRegister,
    suppliers,
    found,
    sums,
    ledger,
    isDirector,
    branches,
    filter,
    onFilter,
    actions,
    onBack,
    onOpen,
    onEdit,
    onArchive,
    onEntry,
    onStatement,
    onViewDocument,
  } = props
  const type = isRegister ? 'debt_only' : 'expense_based'
  const { icon: Icon, variant, detail } = HEADERS[type]
  return (
    <>
      <PageHeader
        title={
          <>
            <Icon aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5 text-primary" />
            <span className="whitespace-nowrap">{variant}</span> Distribyutorlar
          </>
        }
        detail={detail}
        onBack={onBack}
      />
      <ActionRow
        actions={[
          { label: 'Distribyutor', icon: Plus, onClick: () => onEdit() },
          { label: 'Tovar', icon: PackagePlus, onClick: () => onEntry('goods') },
          { label: "To'lov", icon: Banknote, onClick: () => onEntry('payment') },
          { label: 'Qaytarish', icon: Undo2, onClick: () => onEntry('return') },
          { label: 'Akt-Sverka', icon: FileSpreadsheet, onClick: onStatement },
        ]}
      />
      <SupplierFilterBar filter={filter} onFilter={onFilter} branches={isDirector ? branches : undefined} />
      <Loaded query={sums}>
        {(totals) => (
          <SupplierList
            suppliers={suppliers}
            sums={totals}
            found={found}
            search={filter.search}
            isDirector={isDirector}
            isRegister={isRegister}
            onClearSearch={() => onFilter({ ...filter, search: '' })}
            onOpen={onOpen}
            onEdit={onEdit}
            onArchive={onArchive}
          />
        )}
      </Loaded>
      <Loaded query={ledger} failedTitle="Operatsiyalar yuklanmadi">
        {(rows) => (
          <RecentOperations
            suppliers={suppliers}
            found={found}
            rows={rows}
            type={type}
            isDirector={isDirector}
            actions={actions}
            onViewDocument={onViewDocument}
          />
        )}
      </Loaded>
    </>
  )
}
