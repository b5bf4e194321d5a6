import { useQueryClient } from '@tanstack/react-query'
import { softDeleteOnce } from '#/core/auditActions'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { refreshHeads } from '#/core/query/queryKeys'
import { DeleteRecordDialog } from '#/core/ui/DeleteRecordDialog'
import { howToCorrect } from '#/sales/wrongAmount'
import type { ListedExpense } from './expenseQueries'

/** The backend takes back what the expense has paid. */
const TAKEN_ALONG: Record<string, string | undefined> = {
  'Xodim oyligi': "Bog'langan oylik to'lovi ham o'chiriladi.",
  Bonus: "Bog'langan bonus ham o'chiriladi.",
  'Doctor Bonus': "Bog'langan shifokor to'lovi ham o'chiriladi.",
}

export function DeleteExpenseDialog({ expense, onClose }: { expense: ListedExpense; onClose: () => void }) {
  const client = useQueryClient()
  const { id, miqdor, turi, sabab, sana, branches, source } = expense
  const takenAlong = TAKEN_ALONG[turi ?? '']
  return (
    <DeleteRecordDialog
      title="Xarajatni o'chirish?"
      description="Yumshoq o'chiriladi va audit jurnalga yoziladi. Hisob-kitoblardan chiqib ketadi."
      warning={
        <>
          {[`${formatUz(miqdor)} so'm`, turi, sabab].filter(Boolean).join(' · ')}
          <span className="block">{[branches?.nom, formatDateDmy(sana)].filter(Boolean).join(' · ')}</span>
          <span className="block">{takenAlong}</span>
        </>
      }
      notice={!takenAlong && source === 'branch' && <p>{howToCorrect(expense.sent_day ?? expense.sana)}</p>}
      remove={(reason) => softDeleteOnce('expenses', id, reason)}
      success="O'chirildi"
      successDetail="Xarajat o'chirildi va audit jurnalga yozildi"
      onClose={onClose}
      onChanged={() => void refreshHeads(client, 'expenses', 'cash_ledger', 'cash_ledger_balances')}
    />
  )
}
