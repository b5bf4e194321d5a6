import { Ban, Check, Pencil, ReceiptText, Trash2, Undo2, X } from 'lucide-react'
import type { RowAction } from '#/core/ui/recordColumns'
import { canCancel, canDecide, canDelete, canEdit, canReverse, type TransferPair, type Viewer } from './transferModel'

export type TransferStep = 'approve' | 'reject' | 'cancel' | 'reverse' | 'edit' | 'delete' | 'receipt'

export type TransferActionsProps = {
  pair: TransferPair
  viewer: Viewer
  isBusy: boolean
  onStep: (step: TransferStep, pair: TransferPair) => void
}

/** What this user may do with a transfer, in the order in which he may need it. */
export function transferActions({ pair, viewer, isBusy, onStep }: TransferActionsProps): Record<TransferStep, RowAction | undefined> {
  const step = (name: TransferStep, label: string, icon: RowAction['icon'], isPossible = true) =>
    isPossible ? { label, icon, disabled: isBusy, onClick: () => onStep(name, pair) } : undefined
  const deletion = step('delete', "O'chirish", Trash2, canDelete(viewer, pair))
  return {
    receipt: step('receipt', 'Kvitansiya', ReceiptText),
    approve: step('approve', 'Tasdiqlash', Check, canDecide(viewer, pair)),
    reject: step('reject', 'Rad etish', X, canDecide(viewer, pair)),
    cancel: step('cancel', 'Bekor qilish', Ban, canCancel(viewer, pair)),
    reverse: step('reverse', 'Qaytarish', Undo2, canReverse(viewer, pair)),
    edit: step('edit', 'Tahrirlash', Pencil, canDelete(viewer, pair) && canEdit(viewer, pair)),
    delete: deletion && { ...deletion, destructive: true },
  }
}

export const onlyPossible = (actions: readonly (RowAction | undefined)[]): RowAction[] => actions.filter((action) => action !== undefined)
