import type { Supplier } from '../ledger/supplierWrites'

export type EntryKind = 'goods' | 'payment' | 'return'

export type NamedBranch = { id: string; nom: string }

/** What the dialogs for goods, payments and returns take. */
export type EntryDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Those that can be chosen. */
  suppliers: readonly Supplier[]
  preselectedSupplierId?: string
  isDirector: boolean
  branches: readonly NamedBranch[]
  /** Of everybody but the director. */
  ownBranch?: NamedBranch
}

/** The id while it is among those offered: money must not go to one that nobody sees. */
export const offeredId = (offered: readonly { id: string }[], id = ''): string => (offered.some((one) => one.id === id) ? id : '')
