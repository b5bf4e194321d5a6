import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { eitherRead } from '#/core/query/joinReads'
import { useBranches, useBranchNames, useProfilesLite } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Loaded } from '#/core/ui/Loaded'
import { AktSverkaExportDialog } from './documents/AktSverkaExportDialog'
import { GoodsReceiptDialog } from './documents/GoodsReceiptDialog'
import { toGoodsReceipt } from './documents/goodsReceipt'
import { type SupplierTransaction, supplierSumsQuery } from './ledger/ledgerQuery'
import type { Supplier } from './ledger/supplierWrites'
import type { SupplierTxTotalRow } from './supplierDebt'
import { suppliersFullQuery } from './suppliersFullQuery'
import { ArchiveSupplierDialog } from './suppliersPage/ArchiveSupplierDialog'
import type { EntryKind } from './suppliersPage/entryDialog'
import { IncomingGoodsDialog } from './suppliersPage/IncomingGoodsDialog'
import { typeOfMode } from './suppliersPage/pageView'
import { SupplierDetail } from './suppliersPage/SupplierDetail'
import { SupplierFormDialog } from './suppliersPage/SupplierFormDialog'
import { SupplierPaymentDialog } from './suppliersPage/SupplierPaymentDialog'
import { SupplierReturnSheet } from './suppliersPage/SupplierReturnSheet'
import { filterSuppliers, noFilter, withoutArchived } from './suppliersPage/supplierLists'
import { useLedgerActions } from './suppliersPage/useLedgerActions'
import { usePageView } from './suppliersPage/usePageView'
import { useSupplierActions } from './suppliersPage/useSupplierActions'
import { VariantEntry } from './suppliersPage/VariantEntry'
import { VariantList } from './suppliersPage/VariantList'

type DialogName = EntryKind | 'supplier' | 'statement'

/** What the business owes its distributors: first the two variants, then the list of one, then a distributor's ledger. */
export function SuppliersPage() {
  const { profile } = useAuth()
  const seesAllBranches = isDirector(profile?.role)
  const { data: branches = [] } = useBranches()
  const branchNames = useBranchNames()
  const { data: staff = [] } = useProfilesLite({ includeArchived: true })
  const [filter, setFilter] = useState(noFilter)
  const [dialog, setDialog] = useState<{ name: DialogName; place: string }>()
  const [edited, setEdited] = useState<Supplier>()
  const [archived, setArchived] = useState<Supplier>()
  const [delivery, setDelivery] = useState<SupplierTransaction>()

  useRealtimeTable('supplier_transactions', [])
  useRealtimeTable('suppliers', [])
  const everySupplier = useQuery(suppliersFullQuery)
  const suppliersQuery = useQuery({ ...suppliersFullQuery, select: withoutArchived })
  const suppliers = suppliersQuery.data ?? []
  // What the address leads to must not be filtered out.
  const { mode, supplierId, tab, ledger, go, goBack, showKind } = usePageView(everySupplier, () => setFilter(noFilter))
  const sums = eitherRead<readonly SupplierTxTotalRow[]>(useQuery(supplierSumsQuery), ledger)
  const selected = everySupplier.data?.find(({ id }) => id === supplierId)
  const found = filterSuppliers(suppliers, mode, filter)
  const actions = useLedgerActions({ branchFilter: filter.branchId, onEntered: showKind })
  const { saveSupplier, archiveSupplier } = useSupplierActions()

  // A dialog belongs to the place where it was opened: the phone's back button leaves both.
  const place = supplierId ?? mode
  const openDialog = (name: DialogName) => setDialog({ name, place })
  const visibility = (name: DialogName) => ({
    open: dialog?.name === name && dialog.place === place,
    onOpenChange: (open: boolean) => (open ? openDialog(name) : setDialog(undefined)),
  })

  const ownBranchId = profile?.branch_id
  const shared = {
    sums,
    ledger,
    actions,
    isDirector: seesAllBranches,
    onEntry: openDialog,
    onStatement: () => openDialog('statement'),
    onViewDocument: setDelivery,
  }
  const entry = {
    suppliers: selected ? suppliers : found,
    preselectedSupplierId: selected?.id,
    isDirector: seesAllBranches,
    branches,
    ownBranch: !seesAllBranches && ownBranchId ? { id: ownBranchId, nom: branchNames.get(ownBranchId) ?? '—' } : undefined,
  }

  return (
    <div className="wide-page grid gap-3">
      {selected ? (
        <SupplierDetail {...shared} supplier={selected} tab={tab} onTab={showKind} onBack={goBack} />
      ) : supplierId ? (
        <Loaded query={suppliersQuery}>{() => null}</Loaded>
      ) : mode === 'entry' ? (
        <VariantEntry suppliersQuery={suppliersQuery} sums={sums} onSelect={(next) => go({ mode: next, supplierId: null })} />
      ) : (
        <VariantList
          {...shared}
          isRegister={mode === 'type1'}
          suppliers={suppliers}
          found={found}
          branches={branches}
          filter={filter}
          onFilter={setFilter}
          onBack={goBack}
          onOpen={({ id }) => go({ mode, supplierId: id })}
          onEdit={(supplier) => {
            setEdited(supplier)
            openDialog('supplier')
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
        showBranchSelect={seesAllBranches}
        defaultSupplierType={mode === 'entry' ? undefined : typeOfMode(mode)}
        lockType={!edited}
      />
      <IncomingGoodsDialog {...visibility('goods')} {...entry} onSave={actions.saveGoodsArrival} />
      <SupplierPaymentDialog {...visibility('payment')} {...entry} onSave={actions.saveSupplierPayment} />
      <SupplierReturnSheet {...visibility('return')} {...entry} onSave={actions.saveSupplierReturn} />
      {/* What was chosen for one distributor is not meant for the next. */}
      <AktSverkaExportDialog
        key={place}
        {...visibility('statement')}
        {...(selected
          ? { mode: 'single', supplierId: selected.id, supplierName: selected.nom }
          : { mode: 'category', supplierType: typeOfMode(mode) })}
        isDirector={seesAllBranches}
        branches={branches}
        defaultBranchId={filter.branchId}
        exportedByName={profile?.ism}
        exportedByRole={profile?.role}
      />
      <GoodsReceiptDialog
        open={delivery !== undefined}
        onOpenChange={() => setDelivery(undefined)}
        data={
          delivery && toGoodsReceipt(delivery, { supplier: suppliers.find(({ id }) => id === delivery.supplier_id), branchNames, staff })
        }
      />
      {archived && (
        <ArchiveSupplierDialog
          supplier={archived}
          sums={sums}
          onClose={() => setArchived(undefined)}
          onConfirm={() => {
            void archiveSupplier(archived)
            setArchived(undefined)
          }}
        />
      )}
    </div>
  )
}
