import { softDeleteOnce } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { DeleteRecordDialog } from '#/core/ui/DeleteRecordDialog'

type GivenBonus = { client_event_id: string | null; amount: number; created_at: string }
type DeleteBonusDialogProps = { bonus: GivenBonus; name: string; onClose: () => void; onDeleted: () => void }

export const DeleteBonusDialog = ({ bonus, name, onClose, onDeleted }: DeleteBonusDialogProps) => (
  <DeleteRecordDialog
    title="Bonusni o'chirish"
    description="Bog'langan xarajat ham o'chiriladi: pul kassadan chiqmagan deb hisoblanadi."
    warning={`${fmtSom(bonus.amount)} · ${name} · ${formatDateTime(bonus.created_at)}`}
    remove={(reason) => deleteBonus(bonus, reason)}
    success="Bonus o'chirildi"
    onClose={onClose}
    onChanged={onDeleted}
  />
)

/** The bonus goes with the expense that has paid it. */
async function deleteBonus({ client_event_id }: GivenBonus, reason: string): Promise<void> {
  const expenses = backendClient
    .from('expenses')
    .select('id')
    .eq('client_event_id', client_event_id ?? '')
  const { data: expense } = await withTimeout(expenses.single().throwOnError())
  await softDeleteOnce('expenses', expense.id, reason)
}
