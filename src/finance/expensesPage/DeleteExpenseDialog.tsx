import { useQueryClient } from '@tanstack/react-query'
import { isDeleted, softDeleteWithReason } from '#/core/auditActions'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatUz } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify, showError } from '#/core/ui/toast'
import type { ListedExpense } from './expenseQueries'

/** The backend takes back what the expense has paid. */
const TAKEN_ALONG: Record<string, string | undefined> = {
  'Xodim oyligi': "Bog'langan oylik to'lovi ham o'chiriladi.",
  Bonus: "Bog'langan bonus ham o'chiriladi.",
  'Doctor Bonus': "Bog'langan shifokor to'lovi ham o'chiriladi.",
}

export function DeleteExpenseDialog({ expense, onClose }: { expense: ListedExpense; onClose: () => void }) {
  const client = useQueryClient()
  const { id, miqdor, turi, sabab } = expense

  async function remove(reason: string) {
    try {
      await withTimeout(softDeleteWithReason('expenses', id, reason)).catch(async (error) => {
        if (!(await isDeleted('expenses', id).catch(() => false))) throw error
      })
      notify.success("O'chirildi", { description: "Xarajat o'chirildi va audit jurnalga yozildi" })
      onClose()
    } catch (error) {
      showError(toFriendlyError(error))
    }
    // Also after a failure: the answer alone may have got lost.
    void refreshHeads(client, 'expenses', 'cash_ledger', 'cash_ledger_balances')
  }

  return (
    <ReasonDialog
      open
      onOpenChange={onClose}
      title="Xarajatni o'chirish?"
      description="Yumshoq o'chiriladi va audit jurnalga yoziladi. Hisob-kitoblardan chiqib ketadi."
      warning={
        <>
          {[`${formatUz(miqdor)} so'm`, turi, sabab].filter(Boolean).join(' · ')}
          <span className="block">{TAKEN_ALONG[turi ?? '']}</span>
        </>
      }
      confirmLabel="O'chirish"
      destructive
      onConfirm={remove}
    />
  )
}
