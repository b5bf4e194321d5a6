import { useQuery } from '@tanstack/react-query'
import { Banknote, ClipboardList, PackagePlus, Plus, Truck, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { useBranches, useBranchNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow } from '#/core/ui/ActionRow'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { useHighlight } from '#/core/ui/useHighlight'
import { supplierTxQuery } from './ledger/ledgerQuery'
import type { Supplier } from './ledger/supplierWrites'
import { suppliersFullQuery } from './suppliersFullQuery'
import { IncomingGoodsDialog } from './suppliersPage/IncomingGoodsDialog'
import { entryView, followAddress, followHighlight, type PageView, typeOfMode } from './suppliersPage/pageView'
import { RecentOperations } from './suppliersPage/RecentOperations'
import { SupplierFormDialog } from './suppliersPage/SupplierFormDialog'
import { SupplierLedger } from './suppliersPage/SupplierLedger'
import { SupplierList } from './suppliersPage/SupplierList'
import { SupplierPaymentDialog } from './suppliersPage/SupplierPaymentDialog'
import { SupplierReturnSheet } from './suppliersPage/SupplierReturnSheet'
import { filterSuppliers, noFilter } from './suppliersPage/supplierLists'
import { useLedgerActions } from './suppliersPage/useLedgerActions'
import { useSupplierActions } from './suppliersPage/useSupplierActions'
import { VariantBadge } from './suppliersPage/VariantBadge'
import { VariantTotals } from './suppliersPage/VariantTotals'

type OpenDialog = 'supplier' | 'goods' | 'payment' | 'return'

/** What the business owes its distributors: first the two variants, then the list of one, then a distributor's ledger. */
export function SuppliersPage() {
  const { profile } = useAuth()
  const { search: address } = useLocation()
  const highlight = useHighlight()
  const branchNames = useBranchNames()
  const { data: branches = [] } = useBranches()
  const [stored, setView] = useState(entryView)
  const [filter, setFilter] = useState(noFilter)
  const [dialog, setDialog] = useState<OpenDialog>()
  const [edited, setEdited] = useState<Supplier>()
  const [archived, setArchived] = useState<Supplier>()

  useRealtimeTable('supplier_transactions', [])
  const suppliersQuery = useQuery(suppliersFullQuery)
  const suppliers = suppliersQuery.data ?? []
  const followed = followAddress(stored, address, suppliers)
  const ledger = useQuery(supplierTxQuery(followed.supplierId))
  const view = followHighlight(followed, highlight, ledger.data ?? [])
  if (view !== stored) setView(view)
  // The user's own steps end what the address has asked for.
  const go = (change: Partial<PageView>) => setView({ ...view, address, ...change })

  const isLeader = isDirector(profile?.role)
  const { mode, tab } = view
  const selected = suppliers.find(({ id }) => id === view.supplierId)
  const isRegister = mode === 'type1'
  const found = filterSuppliers(suppliers, mode, filter)
  const actions = useLedgerActions({
    branchFilter: filter.branchId,
    onEntered: (kind) => setView((current) => ({ ...current, tab: kind })),
  })
  const { saveSupplier, archiveSupplier } = useSupplierActions()

  const openForm = (supplier?: Supplier) => {
    setEdited(supplier)
    setDialog('supplier')
  }
  const dialogOf = (name: OpenDialog) => ({ open: dialog === name, onOpenChange: (open: boolean) => setDialog(open ? name : undefined) })
  const ownBranchId = profile?.branch_id
  const entry = {
    suppliers: selected ? suppliers : found,
    preselectedSupplierId: selected?.id,
    isDirector: isLeader,
    branches,
    ownBranch: !isLeader && ownBranchId ? { id: ownBranchId, nom: branchNames.get(ownBranchId) ?? '—' } : undefined,
  }
  const entryActions = {
    goods: { icon: PackagePlus, onClick: () => setDialog('goods') },
    payment: { label: "To'lov", icon: Banknote, onClick: () => setDialog('payment') },
    returned: { label: 'Qaytarish', icon: Undo2, onClick: () => setDialog('return') },
  }

  return (
    <div className="grid gap-3">
      {selected ? (
        <>
          <PageHeader
            title={
              <>
                {selected.nom} <VariantBadge type={selected.supplier_type} />
              </>
            }
            detail={[selected.telefon, selected.izoh, selected.branch_id && `📍 ${branchNames.get(selected.branch_id) ?? '—'}`]
              .filter(Boolean)
              .join(' · ')}
            onBack={() => go({ supplierId: null })}
          />
          <ActionRow actions={[{ ...entryActions.goods, label: 'Tovar kelishi' }, entryActions.returned, entryActions.payment]} />
          <Loaded query={ledger}>
            {(rows) => (
              <SupplierLedger
                supplier={selected}
                rows={rows}
                tab={tab}
                onTab={(next) => go({ tab: next })}
                isDirector={isLeader}
                actions={actions}
              />
            )}
          </Loaded>
        </>
      ) : mode === 'entry' ? (
        <>
          <PageHeader title="Distribyutorlar" detail="Distribyutor turini tanlang" />
          <Loaded query={suppliersQuery}>
            {() => (
              <Loaded query={ledger}>
                {(rows) => <VariantTotals suppliers={suppliers} rows={rows} onSelect={(next) => go({ mode: next })} />}
              </Loaded>
            )}
          </Loaded>
        </>
      ) : (
        <>
          <PageHeader
            title={
              <>
                {isRegister ? <ClipboardList aria-hidden className={TITLE_ICON} /> : <Truck aria-hidden className={TITLE_ICON} />}
                {isRegister ? '1-Variant Distribyutorlar' : '2-Variant Distribyutorlar'}
              </>
            }
            detail={
              isRegister
                ? "Tovar va fakturalarni ro'yxatga olish — xarajat va aylanmaga ta'sir qilmaydi"
                : 'Tovar kelishi avtomatik xarajatga yoziladi'
            }
            onBack={() => go({ mode: 'entry' })}
          />
          <ActionRow
            actions={[
              { label: 'Distribyutor', icon: Plus, onClick: () => openForm() },
              { ...entryActions.goods, label: 'Tovar' },
              entryActions.payment,
              entryActions.returned,
            ]}
          />
          <FilterBar
            search={filter.search}
            onSearch={(search) => setFilter({ ...filter, search })}
            placeholder="Ism, telefon (oxirgi 4 raqam) yoki izoh…"
          >
            {isLeader && (
              <FilterChips
                label="Filial"
                value={filter.branchId ?? 'all'}
                onChange={(branch) => setFilter({ ...filter, branchId: branch === 'all' ? null : branch })}
                options={[{ value: 'all', label: 'Barcha filiallar' }, ...branches.map(({ id, nom }) => ({ value: id, label: nom }))]}
              />
            )}
          </FilterBar>
          <Loaded query={suppliersQuery}>
            {() => (
              <Loaded query={ledger}>
                {(rows) => (
                  <>
                    <SupplierList
                      suppliers={suppliers}
                      rows={rows}
                      found={found}
                      search={filter.search}
                      isDirector={isLeader}
                      isRegister={isRegister}
                      onClearSearch={() => setFilter({ ...filter, search: '' })}
                      onOpen={(supplier) => go({ supplierId: supplier.id })}
                      onEdit={openForm}
                      onArchive={setArchived}
                    />
                    <RecentOperations suppliers={suppliers} rows={rows} type={typeOfMode(mode)} isDirector={isLeader} actions={actions} />
                  </>
                )}
              </Loaded>
            )}
          </Loaded>
        </>
      )}

      {/* Always here, so that a payment whose answer got lost is known again, wherever it is tried anew. */}
      <SupplierFormDialog
        {...dialogOf('supplier')}
        onSave={saveSupplier}
        supplierId={edited?.id}
        branches={branches}
        showBranchSelect={isLeader}
        defaultSupplierType={mode === 'entry' ? undefined : typeOfMode(mode)}
        lockType={!edited}
      />
      <IncomingGoodsDialog {...dialogOf('goods')} {...entry} onSave={actions.saveGoodsArrival} />
      <SupplierPaymentDialog {...dialogOf('payment')} {...entry} onSave={actions.saveSupplierPayment} />
      <SupplierReturnSheet {...dialogOf('return')} {...entry} onSave={actions.saveSupplierReturn} />
      <AlertDialog
        open={archived !== undefined}
        onOpenChange={() => setArchived(undefined)}
        title="Distribyutorni o'chirishni tasdiqlang"
        description={`"${archived?.nom}" distribyutorni o'chirmoqchimisiz?`}
        confirmLabel="O'chirish"
        destructive
        onConfirm={() => {
          if (archived) void archiveSupplier(archived)
          setArchived(undefined)
        }}
      />
    </div>
  )
}

const TITLE_ICON = 'mr-2 inline size-5.5 -translate-y-0.5 text-primary'
