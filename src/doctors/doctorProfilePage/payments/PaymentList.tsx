import { CalendarDays } from 'lucide-react'
import { toFriendlyError } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import { notify } from '#/core/ui/toast'
import { readPaymentNote } from '../paymentNote'
import { paymentDay } from '../profileFigures'
import type { Doctor, DoctorBonusPayment } from '../profileQuery'
import { printDoctorBonusReceipt } from './printDoctorBonusReceipt'

const PRESCRIPTION: { label: string; tone: Tone } = { label: 'Retsept', tone: 'primary' }
const KINDS: Partial<Record<string, typeof PRESCRIPTION>> = {
  manual_bonus: { label: "Qo'shimcha", tone: 'gold' },
  commitment_payment: { label: 'Tayinlangan', tone: 'violet' },
}

type PaymentListProps = {
  /** Of the period, the newest first. */
  payments: readonly DoctorBonusPayment[]
  doctor: Pick<Doctor, 'ism' | 'branch_nom'>
  /** Only the director cancels. */
  onCancel?: (payment: DoctorBonusPayment) => void
}

export function PaymentList({ payments, doctor, onCancel }: PaymentListProps) {
  const { save: reprint, isSaving: isPrinting } = useSaveOnce(async (payment: DoctorBonusPayment) => {
    const { product, quantity, rate } = readPaymentNote(payment.izoh) ?? { product: 'Bonus', quantity: 1, rate: payment.amount }
    try {
      await printDoctorBonusReceipt({
        branchName: doctor.branch_nom || '—',
        doctorName: doctor.ism,
        productName: product,
        quantity,
        bonusPerUnit: rate,
        amount: payment.amount,
        date: paymentDay(payment),
        izoh: payment.izoh ?? undefined,
      })
      return { ok: true }
    } catch (error) {
      notify.error(toFriendlyError(error, "Chop etib bo'lmadi"))
      return { ok: false }
    }
  })
  return (
    <Records
      rows={payments}
      empty="Tanlangan oraliqda to'lov topilmadi"
      name={(payment) => `${formatDateDmy(paymentDay(payment))} ${fmtSom(payment.amount)}`}
      card={(payment) => <DoctorPaymentRow payment={payment} />}
      actions={(payment) => [
        { label: 'Qayta chop etish', disabled: isPrinting, onClick: () => void reprint(payment) },
        ...(onCancel ? [{ label: 'Bekor qilish', destructive: true, onClick: () => onCancel(payment) }] : []),
      ]}
    />
  )
}

function DoctorPaymentRow({ payment }: { payment: DoctorBonusPayment }) {
  const { label, tone } = KINDS[payment.type ?? ''] ?? PRESCRIPTION
  return (
    <>
      <p className="flex flex-wrap items-center gap-x-2 gap-y-1">
        <CalendarDays aria-hidden className="size-4 text-ink-3" />
        <span className="font-semibold">{formatDateDmy(paymentDay(payment))}</span>
        <Badge tone={tone}>{label}</Badge>
        <span className="amount ml-auto font-bold">{fmtSom(payment.amount)}</span>
      </p>
      {payment.izoh && <p className="text-ink-3 text-sm wrap-anywhere">{payment.izoh}</p>}
    </>
  )
}
