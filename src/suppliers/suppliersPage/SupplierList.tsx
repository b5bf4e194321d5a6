import { Pencil, Trash2 } from 'lucide-react'
import { useBranchNames } from '#/core/query/referenceData'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierBalance, type SupplierTxTotalRow, supplierBalances } from '../supplierDebt'
import { VariantBadge } from './VariantBadge'

type SupplierListProps = {
  /** All of them, whose balances are made once. */
  suppliers: readonly Supplier[]
  sums: readonly SupplierTxTotalRow[]
  found: readonly Supplier[]
  search: string
  isDirector: boolean
  isRegister: boolean
  onClearSearch: () => void
  onOpen: (supplier: Supplier) => void
  onEdit: (supplier: Supplier) => void
  onArchive: (supplier: Supplier) => void
}

export function SupplierList(props: SupplierListProps) {
  const { suppliers, sums, found, search, isDirector, isRegister, onClearSearch, onOpen, onEdit, onArchive } = props
  const branchNames = useBranchNames()
  const balances = supplierBalances(suppliers, sums)
  const balanceOf = ({ id }: Supplier) => balances.get(id) as SupplierBalance
  const columns: (Column<Supplier> | false)[] = [
    {
      label: 'Nomi',
      value: (supplier) => (
        <>
          {supplier.nom} <VariantBadge type={supplier.supplier_type} />
        </>
      ),
    },
    isDirector && { label: 'Filial', value: ({ branch_id }) => branchNames.get(branch_id ?? '') ?? '—' },
    { label: 'Telefon', value: ({ telefon }) => telefon || '—' },
    { label: 'Keltirilgan', value: (supplier) => Math.round(balanceOf(supplier).incoming), amount: true },
    { label: "To'langan", value: (supplier) => Math.round(balanceOf(supplier).payments), amount: true },
    ...(isRegister ? registerColumns : debtColumns((supplier) => balanceOf(supplier).debt)),
  ]
  const isSearching = search.trim() !== ''
  return (
    <Records
      title="Distribyutorlar ro'yxati"
      end={isSearching && <Badge tone="primary">Topildi: {found.length}</Badge>}
      rows={found}
      columns={columns.filter((column) => column !== false)}
      edge={(supplier) => (balanceOf(supplier).debt > 0 ? 'destructive' : 'success')}
      actions={(supplier) => [
        { label: 'Tahrirlash', icon: Pencil, onClick: () => onEdit(supplier) },
        { label: "O'chirish", icon: Trash2, onClick: () => onArchive(supplier) },
      ]}
      onOpen={onOpen}
      empty="Distribyutor topilmadi"
      onClear={search ? onClearSearch : undefined}
    />
  )
}

const registerColumns: Column<Supplier>[] = [
  { label: 'Holat', value: () => "Ro'yxatga olingan", only: 'cards' },
  { label: 'Holat', value: () => <span className="text-ink-3">Ro'yxat</span>, only: 'table' },
]

function debtColumns(debtOf: (supplier: Supplier) => number): Column<Supplier>[] {
  const value = (supplier: Supplier) => {
    const debt = Math.round(debtOf(supplier))
    return <Amount value={debt} unit="so'm" className={debt > 0 ? 'text-destructive' : 'text-success'} />
  }
  const column = { value, amount: true, strong: true }
  return [
    { ...column, label: 'Qarz:', only: 'cards' },
    { ...column, label: 'Qarz', only: 'table' },
  ]
}
