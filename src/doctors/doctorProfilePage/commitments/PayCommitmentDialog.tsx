import { useState } from 'react'
import { type DayKey, formatDateDmy, isValidIsoDate, todayYmd } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { DayField } from '../../entry/DayField'
import { EntryDialog, EntryFields, EntryFooter } from '../../entry/EntryDialog'
import { LostAnswer } from '../../entry/storeNew'
import type { EntryState } from '../../entry/useEntry'
import { exceeds, payBonusCommitment } from '../doctorBonus'
import { Summary } from '../payments/Summary'
import { usePaymentEntry } from '../payments/usePaymentEntry'
import type { CommitmentView } from '../profileFigures'
import { CommitmentAmounts } from './CommitmentAmounts'

type CommitmentPayment = {
  id: string /** As the dialog showed it. */
  __commitment: CommitmentView
  amount: number
  day: DayKey
  note: string
  payerId: string
}

type PayCommitmentDialogProps = {
  open: boolean
  onClose: () => void
  /** As it stands now: somebody else may pay meanwhile. */
  commitment: CommitmentView | undefined
  doctorName: string
  onPaid: () => void
  /** The payment was refused: the figures on the page may be old. */
  onRefused: () => void
}

const restAfter = ({ remaining }: CommitmentView, amount: number) => Math.max(0, sumMoney([remaining, -amount]))

/** Pays a promised bonus, or a part of it. */
export function PayCommitmentDialog({ open, onClose, commitment, doctorName, onPaid, onRefused }: PayCommitmentDialogProps) {
  const shown = useLastShown(commitment)
  const { save, state } = usePaymentEntry({
    form: 'doctor_commitment_payment',
    pay: async ({ __commitment: paid, amount, day, note, payerId }: CommitmentPayment, attempt) => {
      const payment = {
        commitmentId: paid.id,
        doctorId: paid.doctor_id,
        branchId: paid.branch_id,
        doctorName,
        amount,
        remaining: paid.remaining,
        totalAmount: paid.amount,
        alreadyPaid: paid.paid,
        transactionDate: day,
        izoh: note.trim(),
        paidByUserId: payerId,
      }
      try {
        return await payBonusCommitment(payment, attempt)
      } catch (error) {
        if (!(error instanceof LostAnswer)) onRefused()
        throw error
      }
    },
    tell: ({ __commitment: paid, amount }) => notify.success(`${fmtSom(amount)} to'landi · qoldiq ${fmtSom(restAfter(paid, amount))}`),
    onClose,
    onPaid,
  })
  return (
    <EntryDialog open={open} title="Tayinlangan bonusni to'lash" state={state}>
      {shown && <CommitmentPaymentForm key={shown.id} commitment={shown} state={state} onPay={save} />}
    </EntryDialog>
  )
}

type CommitmentPaymentFormProps = { commitment: CommitmentView; state: EntryState; onPay: (payment: CommitmentPayment) => unknown }

function CommitmentPaymentForm({ commitment, state, onPay }: CommitmentPaymentFormProps) {
  const { user } = useAuth()
  const { remaining } = commitment
  const all = String(Math.max(0, Math.round(remaining)))
  const [amountText, setAmountText] = useState(all)
  const [day, setDay] = useState<DayKey | ''>(todayYmd)
  const [note, setNote] = useState('')
  const amount = toAmount(amountText)
  const isTooMuch = exceeds(amount, remaining)

  return (
    <>
      <CommitmentAmounts commitment={commitment} promisedLabel={`Tayinlangan · ${formatDateDmy(commitment.transaction_date)}`} />
      <EntryFields state={state}>
        <div className="grid gap-2">
          <Field label="To'lov summasi *" error={isTooMuch && !state.retry && `Qoldiqdan oshib ketdi — maksimal ${fmtSom(remaining)}`}>
            <MoneyInput value={amountText} onChange={setAmountText} className="h-14 font-bold text-xl" />
          </Field>
          <Button variant="quiet" size="small" className="justify-self-start" onClick={() => setAmountText(all)}>
            Hammasini to'lash
          </Button>
        </div>
        <DayField label="To'lov sanasi *" value={day} onChange={setDay} />
        <Field label="Izoh">
          <Input placeholder="ixtiyoriy" value={note} onChange={(event) => setNote(event.target.value)} />
        </Field>
      </EntryFields>
      <Summary
        label="To'lovdan keyingi qoldiq:"
        amount={restAfter(commitment, amount)}
        note={'Xarajatga "Doctor Bonus" turi bilan yoziladi'}
      />
      <EntryFooter
        state={state}
        label="To'lash"
        busyLabel="To'lanmoqda..."
        disabled={amount <= 0 || !isValidIsoDate(day) || isTooMuch}
        onSave={() =>
          user
            ? onPay({ id: commitment.id, __commitment: commitment, amount, day, note, payerId: user.id })
            : notify.error('Foydalanuvchi topilmadi')
        }
        payments={commitment.payments}
      />
    </>
  )
}
