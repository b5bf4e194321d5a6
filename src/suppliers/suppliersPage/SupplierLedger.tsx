import { TabPanel, Tabs } from '#/core/ui/Tabs'
import type { SupplierTransaction } from '../ledger/ledgerQuery'
import type { Supplier } from '../ledger/supplierWrites'
import type { SupplierTxKind } from '../supplierDebt'
import { ReturnsSection } from './ReturnsSection'
import { SupplierTransactionsList } from './SupplierTransactionsList'
import type { LedgerActions } from './useLedgerActions'
import { useReprint } from './useReprint'

type SupplierLedgerProps = {
  supplier: Supplier
  rows: readonly SupplierTransaction[]
  tab: SupplierTxKind
  onTab: (tab: SupplierTxKind) => void
  isDirector: boolean
  actions: LedgerActions
  onViewDocument: (row: SupplierTransaction) => void
}

const ENTRY_TABS = [
  { value: 'qarz', label: 'Tovarlar kelishi', empty: "Hozircha tovar kelishi yo'q" },
  { value: 'tolov', label: "To'lovlar", empty: "Hozircha to'lovlar yo'q" },
] as const
const TABS = [...ENTRY_TABS, { value: 'qaytarish', label: 'Qaytarishlar' }] as const

/** What one distributor has brought, got and taken back. */
export function SupplierLedger({ supplier, rows, tab, onTab, isDirector, actions, onViewDocument }: SupplierLedgerProps) {
  const reprint = useReprint([supplier], rows)
  const ofKind = (kind: SupplierTxKind) => rows.filter(({ tur }) => tur === kind)
  return (
    <section className="grid gap-3">
      <h2>Operatsiyalar tarixi</h2>
      <Tabs
        value={tab}
        onChange={onTab}
        label="Operatsiyalar tarixi"
        tabs={TABS.map((each) => ({ ...each, count: ofKind(each.value).length }))}
      >
        {ENTRY_TABS.map(({ value, empty }) => (
          <TabPanel key={value} value={value}>
            {ofKind(value).length === 0 ? (
              <p className="py-8 text-center text-ink-3">{empty}</p>
            ) : (
              <SupplierTransactionsList
                transactions={ofKind(value)}
                showSupplierName={false}
                isDirector={isDirector}
                onEdit={actions.editSupplierTransaction}
                onDelete={actions.deleteSupplierTransaction}
                onViewDocument={value === 'qarz' ? onViewDocument : undefined}
                {...reprint}
              />
            )}
          </TabPanel>
        ))}
        <TabPanel value="qaytarish">
          <ReturnsSection rows={rows} suppliers={[supplier]} isDirector={isDirector} actions={actions} showSupplierFilter={false} />
        </TabPanel>
      </Tabs>
    </section>
  )
}
