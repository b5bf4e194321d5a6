import { useQuery } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { useBranches, useBranchNames, useProfilesLite } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { useHighlight } from '#/core/ui/useHighlight'
import { AktSverkaExportDialog } from './documents/AktSverkaExportDialog'
import { GoodsReceiptDialog } from './documents/GoodsReceiptDialog'
import { toGoodsReceipt } from './documents/goodsReceipt'
import { type SupplierTransaction, supplierTxQuery } from './ledger/ledgerQuery'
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

type DialogName = EntryKind | 'supplier' | 'statement'

/** What the business owes its distributors: first the two variants, then the list of one, then a distributor's ledger. */
export function SuppliersPage() {
  const { profile } = useAuth()
  const isLeader = isDirector(profile?.role)
  const { data: branches = [] } = useBranches()
  const branchNames = useBranchNames()
  const { data: staff = [] } = useProfilesLite({ includeArchived: true })
  const [filter, setFilter] = useState(noFilter)
  const [dialog, setDialog] = useState<DialogName>()
  const [edited, setEdited] = useState<Supplier>()
  const [archived, setArchived] = useState<Supplier>()
  const [delivery, setDelivery] = useState<SupplierTransaction>()

  useRealtimeTable('supplier_transactions', [])
  const suppliersQuery = useQuery(suppliersFullQuery)
  const suppliers = suppliersQuery.data ?? []
  const { view, go, ledger, showKind } = usePageView(suppliers, () => setFilter(noFilter))
  const { mode } = view
  const selected = suppliers.find(({ id }) => id === view.supplierId)
  const found = filterSuppliers(suppliers, mode, filter)
  const actions = useLedgerActions({ branchFilter: filter.branchId, onEntered: showKind })
  const { saveSupplier, archiveSupplier } = useSupplierActions()

  const ownBranchId = profile?.branch_id
  const shared = {
    ledger,
    actions,
    isDirector: isLeader,
    onEntry: setDialog,
    onStatement: () => setDialog('statement'),
    onViewDocument: setDelivery,
  }
  const entry = {
    suppliers: selected ? suppliers : found,
    preselectedSupplierId: selected?.id,
    isDirector: isLeader,
    branches,
    ownBranch: !isLeader && ownBranchId ? { id: ownBranchId, nom: branchNames.get(ownBranchId) ?? '—' } : undefined,
  }
  const visibility = (name: DialogName) => ({
    open: dialog === name,
    onOpenChange: (open: boolean) => setDialog(open ? name : undefined),
  })

  return (
    <div className="grid gap-3">
      {selected ? (
        <SupplierDetail {...shared} supplier={selected} tab={view.tab} onTab={showKind} onBack={() => go({ supplierId: null })} />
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
      <AktSverkaExportDialog
        {...visibility('statement')}
        {...(selected
          ? { mode: 'single', supplierId: selected.id, supplierName: selected.nom }
          : { mode: 'category', supplierType: typeOfMode(mode) })}
        isDirector={isLeader}
        branches={branches}
        defaultBranchId={isLeader ? filter.branchId : ownBranchId}
        exportedByName={profile?.ism}
        exportedByRole={profile?.role}
      />
      <GoodsReceiptDialog
        open={delivery !== undefined}
        onOpenChange={() => setDelivery(undefined)}
        data={delivery && toGoodsReceipt(delivery, { supplier: suppliers.find(({ id }) => id === delivery.supplier_id), branches, staff })}
      />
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
function usePageView(suppliers: readonly Supplier[], showAll: () => void) {
  const { search: address } = useLocation()
  const highlight = useHighlight()
  const [stored, setView] = useState(entryView)
  const listPosition = useRef(0)
  const followed = followAddress(stored, address, suppliers)
  const ledger = useQuery(supplierTxQuery(followed.supplierId))
  const view = followHighlight(followed, highlight, ledger.data ?? [])
  if (view !== stored) setView(view)
  // What the address leads to must not be filtered out.
  if (view.address !== stored.address) showAll()

  /** A step of the user ends what the address has asked for. Back in the list, he finds the place where he left it. */
  function go(place: Partial<Pick<PageView, 'mode' | 'supplierId'>>) {
    if (place.supplierId) listPosition.current = window.scrollY
    const position = place.supplierId === null ? listPosition.current : 0
    setView({ ...view, address, ...place })
    requestAnimationFrame(() => window.scrollTo(0, position))
  }

  return {
    view,
    ledger,
    go,
    showKind: (tab: PageView['tab']) => setView((current) => ({ ...current, tab })),
  }
}
