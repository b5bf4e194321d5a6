import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { useLocation } from 'react-router'
import { useBranches, useBranchNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { useHighlight } from '#/core/ui/useHighlight'
import { supplierTxQuery } from './ledger/ledgerQuery'
import type { Supplier } from './ledger/supplierWrites'
import { suppliersFullQuery } from './suppliersFullQuery'
import type { EntryKind } from './suppliersPage/entryDialog'
import { IncomingGoodsDialog } from './suppliersPage/IncomingGoodsDialog'
import { entryView, followAddress, followHighlight, type PageView, typeOfMode } from './suppliersPage/pageView'
import { SupplierDetail } from './suppliersPage/SupplierDetail'
import { SupplierFormDialog } from './suppliersPage/SupplierFormDialog'
import { SupplierPaymentDialog } from './suppliersPage/SupplierPaymentDialog'
import { SupplierReturnSheet } from './suppliersPage/SupplierReturnSheet'
import { filterSuppliers, noFilter } from './suppliersPage/supplierLists'
import { useLedgerActions } from './suppliersPage/useLedgerActions'
import { useSupplierActions } from './suppliersPage/useSupplierActions'
import { VariantEntry } from './suppliersPage/VariantEntry'
import { VariantList } from './suppliersPage/VariantList'

/** What the business owes its distributors: first the two variants, then the list of one, then a distributor's ledger. */
export function SuppliersPage() {
  const { profile } = useAuth()
  const isLeader = isDirector(profile?.role)
  const { data: branches = [] } = useBranches()
  const branchNames = useBranchNames()
  const [filter, setFilter] = useState(noFilter)
  const [dialog, setDialog] = useState<EntryKind | 'supplier'>()
  const [edited, setEdited] = useState<Supplier>()
  const [archived, setArchived] = useState<Supplier>()

  useRealtimeTable('supplier_transactions', [])
  const suppliersQuery = useQuery(suppliersFullQuery)
  const suppliers = suppliersQuery.data ?? []
  const { view, go, ledger, showKind } = usePageView(suppliers)
  const { mode } = view
  const selected = suppliers.find(({ id }) => id === view.supplierId)
  const found = filterSuppliers(suppliers, mode, filter)
  const actions = useLedgerActions({ branchFilter: filter.branchId, onEntered: showKind })
  const { saveSupplier, archiveSupplier } = useSupplierActions()

  const ownBranchId = profile?.branch_id
  const shared = { ledger, actions, isDirector: isLeader, onEntry: setDialog }
  const entry = {
    suppliers: selected ? suppliers : found,
    preselectedSupplierId: selected?.id,
    isDirector: isLeader,
    branches,
    ownBranch: !isLeader && ownBranchId ? { id: ownBranchId, nom: branchNames.get(ownBranchId) ?? '—' } : undefined,
  }
  const visibility = (name: EntryKind | 'supplier') => ({
    open: dialog === name,
    onOpenChange: (open: boolean) => setDialog(open ? name : undefined),
  })

  return (
    <div className="grid gap-3">
      {selected ? (
        <SupplierDetail
          {...shared}
          supplier={selected}
          tab={view.tab}
          onTab={(tab) => go({ tab })}
          onBack={() => go({ supplierId: null })}
        />
      ) : mode === 'entry' ? (
        <VariantEntry suppliersQuery={suppliersQuery} ledger={ledger} onSelect={(next) => go({ mode: next })} />
      ) : (
        <VariantList
          {...shared}
          isRegister={mode === 'type1'}
          suppliers={suppliers}
          found={found}
          branches={branches}
          filter={filter}
          onFilter={setFilter}
          onBack={() => go({ mode: 'entry' })}
          onOpen={({ id }) => go({ supplierId: id })}
          onEdit={(supplier) => {
            setEdited(supplier)
            setDialog('supplier')
          }}
          onArchive={setArchived}
        />
      )}

      {/* Always here: a payment whose answer got lost is known again wherever on this page it is tried anew. */}
      <SupplierFormDialog
        {...visibility('supplier')}
        onSave={saveSupplier}
        supplierId={edited?.id}
        branches={branches}
        showBranchSelect={isLeader}
        defaultSupplierType={mode === 'entry' ? undefined : typeOfMode(mode)}
        lockType={!edited}
      />
      <IncomingGoodsDialog {...visibility('goods')} {...entry} onSave={actions.saveGoodsArrival} />
      <SupplierPaymentDialog {...visibility('payment')} {...entry} onSave={actions.saveSupplierPayment} />
      <SupplierReturnSheet {...visibility('return')} {...entry} onSave={actions.saveSupplierReturn} />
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

/** Where the user is on the page, led there by himself or by the address, and the ledger rows that belong there. */
function usePageView(suppliers: readonly Supplier[]) {
  const { search: address } = useLocation()
  const highlight = useHighlight()
  const [stored, setView] = useState(entryView)
  const followed = followAddress(stored, address, suppliers)
  const ledger = useQuery(supplierTxQuery(followed.supplierId))
  const view = followHighlight(followed, highlight, ledger.data ?? [])
  if (view !== stored) setView(view)
  return {
    view,
    ledger,
    // A step of the user ends what the address has asked for.
    go: (change: Partial<PageView>) => setView({ ...view, address, ...change }),
    showKind: (tab: PageView['tab']) => setView((current) => ({ ...current, tab })),
  }
}
