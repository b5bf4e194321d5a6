import { fmtSom } from '#/core/numberFormat'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify, showError } from '#/core/ui/toast'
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

  async function remove(reason: string) {
    const result = await deleteRepayment(repayment.id, reason)
    onDeleted() // also after a failure: the answer alone may have got lost
    if (!result.ok) return showError(result.error)
    notify.success("To'lov o'chirildi", { description: `${name} qarziga ${fmtSom(amount)} qaytdi` })
    onClose()
  }

  return (
    <ReasonDialog
      open
      onOpenChange={onClose}
      title="Qarz to'lovini o'chirish"
      description="Xodimning qarzi shunchaga oshadi, kassaga kirgan pul esa kassadan chiqariladi."
      warning={`${fmtSom(amount)} · ${name}`}
      destructive
      confirmLabel="O'chirish"
      onConfirm={remove}
    />
  )
}
