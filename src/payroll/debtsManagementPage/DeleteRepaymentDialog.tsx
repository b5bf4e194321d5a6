import { fmtSom } from '#/core/numberFormat'
import { DeleteRecordDialog } from '#/core/ui/DeleteRecordDialog'
import { formatDebtDate } from '../loans/debtHistory'
import type { StaffRepayment } from './debtQueries'
import { wholeRepayment } from './employeeDebts'
import { deleteRepayment } from './repayDebt'

type DeleteRepaymentDialogProps = {
  repayment: StaffRepayment
  /** All that the reader sees. */
  repayments: readonly StaffRepayment[]
  name: string
  onClose: () => void
  onDeleted: () => void
}

/** The director takes back a repayment that was entered by mistake. */
export function DeleteRepaymentDialog({ repayment, repayments, name, onClose, onDeleted }: DeleteRepaymentDialogProps) {
  const amount = wholeRepayment(repayment, repayments)
  return (
    <DeleteRecordDialog
      title="Qarz to'lovini o'chirish"
      description="Xodimning qarzi shunchaga oshadi, kassaga kirgan pul esa kassadan chiqariladi. Uni boshqa xodim to'lagan bo'lsa, bugun uning qarziga kiriting: topshirilgan pul qayta so'ralmaydi."
      warning={`${fmtSom(amount)} · ${name} · ${formatDebtDate(repayment.created_at)}`}
      remove={(reason) => deleteRepayment(repayment.id, reason)}
      success="To'lov o'chirildi"
      successDetail={`${name} qarziga ${fmtSom(amount)} qaytdi`}
      onClose={onClose}
      onChanged={onDeleted}
    />
  )
}
