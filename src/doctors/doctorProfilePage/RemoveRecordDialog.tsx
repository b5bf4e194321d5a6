import { toFriendlyError } from '#/core/backend/errors'
import { messageOf, withTimeout } from '#/core/backend/requests'
import { type DayKey, formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'

type RemovedRecord = { id: string; day: DayKey; amount: number; izoh: string | null }

type RemoveRecordDialogProps = {
  record: RemovedRecord | undefined
  title: string
  description: string
  confirmLabel: string
  /** What is said when it is done. */
  success: string
  remove: (id: string, reason: string) => Promise<void>
  onClose: () => void
  /** Reads again what the page shows. */
  onChanged: () => void
}

/** What the backend says of a record that is gone already. */
const RECORD_GONE = 'Yozuv topilmadi'

/** Asks the director why a record is to count no more. */
export function RemoveRecordDialog({ record, success, remove, onClose, onChanged, ...texts }: RemoveRecordDialogProps) {
  const shown = useLastShown(record)
  const { save } = useSaveOnce(
    async ({ id, reason }: { id: string; reason: string }, _, isRepeated) => {
      try {
        await withTimeout(remove(id, reason))
      } catch (error) {
        // An earlier attempt may have arrived without its answer.
        if (!isRepeated || messageOf(error) !== RECORD_GONE) {
          notify.error(toFriendlyError(error, "O'chirishda xato"))
          onChanged() // somebody else may have deleted or paid it
          return { ok: false }
        }
      }
      notify.success(success)
      onClose()
      onChanged()
      return { ok: true }
    },
    { name: 'doctor_record_delete', about: ({ id }) => id },
  )
  return (
    <ReasonDialog
      {...texts}
      destructive
      open={record !== undefined}
      onOpenChange={(open) => !open && onClose()}
      warning={
        shown && (
          <>
            {formatDateDmy(shown.day)} — {fmtSom(shown.amount)}
            {shown.izoh && <span className="block font-normal text-sm wrap-anywhere">{shown.izoh}</span>}
          </>
        )
      }
      onConfirm={(reason) => shown && save({ id: shown.id, reason })}
    />
  )
}
