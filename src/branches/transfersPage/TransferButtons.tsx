import { Check, Pencil, ReceiptText, Trash2, Undo2, X } from 'lucide-react'
import { Button } from '#/core/ui/Button'
import { canCancel, canDecide, canDelete, canEdit, canReverse, type TransferPair, type Viewer } from './transferModel'

export type TransferStep = 'approve' | 'reject' | 'cancel' | 'reverse' | 'edit' | 'delete' | 'receipt'

export type TransferButtonsProps = {
  pair: TransferPair
  viewer: Viewer
  isBusy: boolean
  onStep: (step: TransferStep, pair: TransferPair) => void
  /** The director's corrections. */
  withCorrections?: boolean
}

/** What this user may do with a transfer. */
export function TransferButtons({ pair, viewer, isBusy, onStep, withCorrections = false }: TransferButtonsProps) {
  const step = (name: TransferStep) => ({ size: 'small', disabled: isBusy, onClick: () => onStep(name, pair) }) as const
  return (
    <div className="flex flex-wrap gap-1.5 *:[&.button-small]:px-2.5">
      {canDecide(viewer, pair) && (
        <>
          <Button {...step('approve')} busy={isBusy}>
            <Check aria-hidden /> Tasdiqlash
          </Button>
          <Button {...step('reject')} variant="outline" className="text-destructive">
            <X aria-hidden /> Rad etish
          </Button>
        </>
      )}
      {canCancel(viewer, pair) && (
        <Button {...step('cancel')} variant="outline">
          Bekor qilish
        </Button>
      )}
      {withCorrections && canReverse(viewer, pair) && (
        <Button {...step('reverse')} variant="outline">
          <Undo2 aria-hidden /> Qaytarish
        </Button>
      )}
      <Button {...step('receipt')} variant="outline">
        <ReceiptText aria-hidden /> Kvitansiya
      </Button>
      {withCorrections && canDelete(viewer, pair) && (
        <span className="flex gap-1.5">
          {canEdit(viewer, pair) && (
            <Button {...step('edit')} size="icon" variant="outline" aria-label="Tahrirlash">
              <Pencil aria-hidden />
            </Button>
          )}
          <Button {...step('delete')} size="icon" variant="outline" aria-label="O'chirish" className="text-destructive">
            <Trash2 aria-hidden />
          </Button>
        </span>
      )}
    </div>
  )
}
