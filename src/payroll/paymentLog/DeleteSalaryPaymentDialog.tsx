/*
 * Asks for a reason and then soft-deletes one salary payment. The parent opens the dialog by
 * setting the payment and closes it by clearing the payment in onClose. After a success the dialog
 * reports it, closes, and only then calls onDeleted so that the parent can read its data again.
 */
import { softDeleteOnce, softDeleteSalaryPayment } from '#/core/auditActions'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { notify, toast } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import type { SalaryLogRow } from './paymentLog'

type DeleteSalaryPaymentDialogProps = { payment: SalaryLogRow | undefined; onClose: () => void; onDeleted: () => void }

/** Takes a payment back, with its expense and what it withheld. */
export function DeleteSalaryPaymentDialog({ payment, onClose, onDeleted }: DeleteSalaryPaymentDialogProps) {
  // The payment is already undefined once the parent has closed the dialog, so the warning is
  // drawn from this value and not from the prop.
  const shown = useLastShown(payment)

  async function remove(reason: string) {
    if (!payment) return
    try {
      await softDeleteOnce('salary_payments', payment.id, reason, softDeleteSalaryPayment)
    } catch (error) {
      // Leaves before onClose and onDeleted: after a failure the payment stays selected and the
      // parent reloads nothing.
      return toast({ title: 'Xato', description: toFriendlyError(error, "O'chirish amalga oshmadi"), destructive: true })
    }
    notify.success("O'chirildi")
    onClose()
    onDeleted()
  }

  return (
    <ReasonDialog
      open={payment !== undefined}
      onOpenChange={(open) => !open && onClose()}
      title="Oylik to'lovini o'chirish"
      description="Bu amal qaytarib bo'lmaydi. Sabab kamida 5 belgi."
      destructive
      confirmLabel="O'chirish"
      onConfirm={remove}
      warning={
        shown && (
          <span className="grid gap-0.5">
            <span>
              {shown.ism} — {formatDateDmy(shown.pay_date)}
            </span>
            <span>
              Jami: {fmtSom(shown.jami_maosh)}, qo'lga: {fmtSom(shown.paid_amount)}
            </span>
            {shown.loan_deduction > 0 && <span>Qarz ushlash: {formatUz(shown.loan_deduction)} — qarz balansiga qaytariladi</span>}
            <span>Bog'langan xarajat ham o'chiriladi.</span>
          </span>
        )
      }
    />
  )
}
