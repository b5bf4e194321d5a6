import type { SupplierTxKind, SupplierType } from '../supplierDebt'

export type SuppliersPageMode = 'entry' | 'type1' | 'type2'

/** What the page shows. A chosen distributor stands above the list of the mode. */
export type PagePlace = { mode: SuppliersPageMode; supplierId: string | null }

export const typeOfMode = (mode: SuppliersPageMode): SupplierType => (mode === 'type1' ? 'debt_only' : 'expense_based')

type Listed = { id: string; supplier_type: SupplierType | null; archived_at: string | null }

const modeOf = ({ supplier_type }: Listed): SuppliersPageMode => (supplier_type === 'debt_only' ? 'type1' : 'type2')

/** "supplier" opens a distributor, "highlight" the list that shows one. An archived one, or one without a variant, is in no list: its own page opens. */
export function followAddress(address: string, suppliers: readonly Listed[]): PagePlace {
  const parameters = new URLSearchParams(address)
  const opened = suppliers.find(({ id }) => id === parameters.get('supplier'))
  if (opened) return { mode: modeOf(opened), supplierId: opened.id }
  const shown = suppliers.find(({ id }) => id === parameters.get('highlight'))
  if (shown) return { mode: modeOf(shown), supplierId: shown.supplier_type && !shown.archived_at ? null : shown.id }
  return { mode: 'entry', supplierId: null }
}

/** From a distributor to the list, from there to the two variants. */
export const placeAbove = ({ mode, supplierId }: PagePlace): PagePlace => ({ mode: supplierId ? mode : 'entry', supplierId: null })

/** The open tab of a distributor's ledger, and the row that the address has led to: it opens its tab once. */
export type LedgerTab = { tab: SupplierTxKind; highlight: string | null }

export function followHighlight(
  open: LedgerTab,
  highlight: string | null,
  rows: readonly { id: string; tur: SupplierTxKind }[],
): LedgerTab {
  if (open.highlight === highlight) return open
  if (!highlight) return { ...open, highlight }
  const row = rows.find(({ id }) => id === highlight)
  return row ? { tab: row.tur, highlight } : open
}
