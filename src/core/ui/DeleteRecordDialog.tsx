import type { ReactNode } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { ReasonDialog } from './ReasonDialog'
import { notify, showError } from './toast'

type DeleteRecordDialogProps = {
  title: string
  description: string
  /** Which record it is. */
  warning: ReactNode
  /** More to know before. */
  notice?: ReactNode
  confirmLabel?: string
  /** Throws what the user is told. */
  remove: (reason: string) => Promise<void>
  success: string
  successDetail?: string
  /** What is said of a failure that tells nothing itself. */
  failure?: string
  onClose: () => void
  /** Reads again what the page shows. Called after a failure too: the record may be gone, and only the answer lost. */
  onChanged: () => void
}

/** Asks the director why a record is deleted, deletes it, and says how that ended. Draw it once there is a record to delete. */
export function DeleteRecordDialog({
  confirmLabel = "O'chirish",
  remove,
  success,
  successDetail,
  failure = "O'chirib bo'lmadi",
  onClose,
  onChanged,
  ...texts
}: DeleteRecordDialogProps) {
  async function confirm(reason: string) {
    try {
      await remove(reason)
      notify.success(success, { description: successDetail })
      onClose()
    } catch (error) {
      showError(toFriendlyError(error, failure))
    }
    onChanged()
  }
  return <ReasonDialog {...texts} open onOpenChange={onClose} destructive confirmLabel={confirmLabel} onConfirm={confirm} />
}
