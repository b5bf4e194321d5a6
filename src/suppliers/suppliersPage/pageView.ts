import type { SupplierTxKind, SupplierType } from '../supplierDebt'

export type SuppliersPageMode = 'entry' | 'type1' | 'type2'

/** What the page shows. A chosen distributor stands above the mode, to which its back arrow leads. */
export type PageView = {
  mode: SuppliersPageMode
  supplierId: string | null
  /** Of the distributor's ledger. */
  tab: SupplierTxKind
  /** The address that the page has followed: it leads somewhere once. */
  address: string
  highlight: string | null
}

export const entryView: PageView = { mode: 'entry', supplierId: null, tab: 'qarz', address: '', highlight: null }

export const typeOfMode = (mode: SuppliersPageMode): SupplierType => (mode === 'type1' ? 'debt_only' : 'expense_based')

type Listed = { id: string; supplier_type: SupplierType | null }

const modeOf = ({ supplier_type }: Listed): SuppliersPageMode => (supplier_type === 'debt_only' ? 'type1' : 'type2')

/** "supplier" opens a distributor, "highlight" the list that shows one; without a variant it is in no list, and its own page opens. */
export function followAddress(view: PageView, address: string, suppliers: readonly Listed[]): PageView {
  if (view.address === address) return view
  const parameters = new URLSearchParams(address)
  const opened = suppliers.find(({ id }) => id === parameters.get('supplier'))
  if (opened) return { ...view, address, mode: modeOf(opened), supplierId: opened.id }
  const shown = suppliers.find(({ id }) => id === parameters.get('highlight'))
  if (shown) return { ...view, address, mode: modeOf(shown), supplierId: shown.supplier_type ? null : shown.id }
  return view
}

/** The tab that holds the ledger row to which the address leads. */
export function followHighlight(view: PageView, highlight: string | null, rows: readonly { id: string; tur: SupplierTxKind }[]): PageView {
  if (!view.supplierId || view.highlight === highlight) return view
  if (!highlight) return { ...view, highlight }
  const row = rows.find(({ id }) => id === highlight)
  return row ? { ...view, highlight, tab: row.tur } : view
}
