import { softDeleteWithReason } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { fmtSom } from '#/core/numberFormat'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify, showError } from '#/core/ui/toast'

type GivenBonus = { client_event_id: string | null; amount: number }
type DeleteBonusDialogProps = { bonus: GivenBonus; name: string; onClose: () => void; onDeleted: () => void }

/** The bonus goes with the expense that has paid it. */
export function DeleteBonusDialog({ bonus, name, onClose, onDeleted }: DeleteBonusDialogProps) {
  async function remove(reason: string) {
    try {
      await deleteBonus(bonus, reason)
      notify.success("Bonus o'chirildi")
      onClose()
    } catch (error) {
      showError(toFriendlyError(error, "O'chirib bo'lmadi"))
    }
    onDeleted() // also after a failure: the answer alone may have got lost
  }

  return (
    <ReasonDialog
      open
      onOpenChange={onClose}
      title="Bonusni o'chirish"
      description="Bog'langan xarajat ham o'chiriladi: pul kassadan chiqmagan deb hisoblanadi."
      warning={`${fmtSom(bonus.amount)} · ${name}`}
      destructive
      confirmLabel="O'chirish"
      onConfirm={remove}
    />
  )
}

async function deleteBonus({ client_event_id }: GivenBonus, reason: string): Promise<void> {
  const expenses = backendClient
    .from('expenses')
    .select('id, is_deleted')
    .eq('client_event_id', client_event_id ?? '')
  const { data: expense } = await withTimeout(expenses.single().throwOnError())
  // An earlier attempt may have arrived without its answer.
  if (!expense.is_deleted) await withTimeout(softDeleteWithReason('expenses', expense.id, reason))
}
