import { useState } from 'react'
import { editWithReason, MIN_REASON } from '#/core/auditActions'
import { type DayKey, isValidIsoDate, todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useAuth } from '#/core/session/useAuth'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { DayField } from '../../entry/DayField'
import { EntryDialog, EntryFields, EntryFooter } from '../../entry/EntryDialog'
import { type EntryState, useEntry } from '../../entry/useEntry'
import { createBonusCommitment, exceeds } from '../doctorBonus'
import { Summary } from '../payments/Summary'
import type { CommitmentView } from '../profileFigures'
import type { DoctorBonusCommitment } from '../profileQuery'

type EditedCommitment = Pick<CommitmentView, 'id' | 'amount' | 'transaction_date' | 'izoh' | 'paid'>
type CommitmentEntry = { amount: number; day: DayKey; note: string; userId: string; edited?: { seen: EditedCommitment; reason: string } }

type DoctorCommitmentDialogProps = {
  open: boolean
  onClose: () => void
  doctorId: string
  doctorName: string
  branchId: string
  onSaved: () => void
  /** The one to correct. */
  commitment?: EditedCommitment
  /** For a new one: all that he was promised, as it stands now. */
  promises?: readonly DoctorBonusCommitment[]
}

/** Promises a doctor a bonus without a product, or corrects such a promise. */
export function DoctorCommitmentDialog(props: DoctorCommitmentDialogProps) {
  const { open, onClose, doctorId, doctorName, branchId, onSaved, commitment, promises } = props
  const { save, state } = useEntry({
    form: `doctor_commitment_${doctorId}`,
    beside: ['note'],
    write: async ({ amount, day, note, userId, edited }: CommitmentEntry, attempt) => {
      const izoh = note.trim() || null
      if (edited) {
        const { id, ...seen } = edited.seen
        const shown = { amount: seen.amount, transaction_date: seen.transaction_date, izoh: seen.izoh }
        const changes = { amount, transaction_date: day, izoh }
        await editWithReason('doctor_bonus_commitments', id, changes, edited.reason, shown).catch((error) => {
          onSaved() // somebody may have paid or deleted it meanwhile
          throw error
        })
        return
      }
      const promised = { doctorId, branchId, amount, transactionDate: day, izoh: izoh ?? undefined, createdBy: userId }
      return (await createBonusCommitment(promised, attempt)).earlier
    },
    onStored: ({ amount, edited }, earlier) => {
      if (earlier) tellEarlier(`${doctorName}, ${fmtSom(amount)}`, earlier)
      else notify.success(edited ? 'Tayinlangan bonus yangilandi' : `${doctorName} uchun ${fmtSom(amount)} bonus tayinlandi`)
    },
    onChanged: onSaved,
    onClose,
    failure: "Saqlab bo'lmadi",
  })
  return (
    <EntryDialog open={open} title={commitment ? 'Tayinlangan bonusni tahrirlash' : 'Mahsulotsiz bonus tayinlash'} state={state}>
      <CommitmentForm key={commitment?.id} commitment={commitment} promises={promises} state={state} onSave={save} />
    </EntryDialog>
  )
}

type CommitmentFormProps = Pick<DoctorCommitmentDialogProps, 'commitment' | 'promises'> & {
  state: EntryState
  onSave: (entry: CommitmentEntry) => unknown
}

function CommitmentForm({ commitment, promises, state, onSave }: CommitmentFormProps) {
  const { user } = useAuth()
  // The page reads it again while somebody types.
  const [seen] = useState(commitment)
  const [amountText, setAmountText] = useState(commitment ? String(commitment.amount) : '')
  const [day, setDay] = useState<DayKey | ''>(() => commitment?.transaction_date ?? todayYmd())
  const [note, setNote] = useState(commitment?.izoh ?? '')
  const [reasonText, setReasonText] = useState('')
  const amount = toAmount(amountText)
  const reason = reasonText.trim()
  const isReasonMissing = commitment !== undefined && reason.length < MIN_REASON
  const paid = commitment?.paid ?? 0
  const isBelowPaid = exceeds(paid, amount)

  function submit() {
    if (!user) return notify.error('Foydalanuvchi topilmadi')
    onSave({ amount, day, note, userId: user.id, edited: seen && { seen, reason } })
  }

  return (
    <>
      <EntryFields state={state}>
        <Field
          label="Bonus summasi *"
          hint={
            commitment
              ? paid > 0 && (
                  <span className={isBelowPaid ? 'text-destructive' : undefined}>
                    To'langan: {fmtSom(paid)} — summa bundan kam bo'la olmaydi
                  </span>
                )
              : "Tayinlash paytida pul harakati bo'lmaydi — faqat to'lovda xarajatga yoziladi"
          }
        >
          <MoneyInput
            value={amountText}
            onChange={setAmountText}
            aria-invalid={isBelowPaid || undefined}
            className="h-14 font-bold text-xl"
          />
        </Field>
        <DayField label="Tayinlash sanasi *" value={day} onChange={setDay} />
        <Field label="Izoh">
          <Input placeholder="ixtiyoriy" value={note} onChange={(event) => setNote(event.target.value)} />
        </Field>
        {commitment && (
          <Field
            label={
              <>
                Tahrirlash sababi * <span className="font-normal text-ink-3">(kamida {MIN_REASON} belgi)</span>
              </>
            }
            hint="O'zgarish audit tarixiga eski va yangi qiymati bilan yoziladi"
          >
            <Textarea
              rows={2}
              placeholder="Nima uchun o'zgartiryapsiz?"
              value={reasonText}
              onChange={(event) => setReasonText(event.target.value)}
              aria-invalid={(reasonText !== '' && isReasonMissing) || undefined}
            />
          </Field>
        )}
      </EntryFields>
      <Summary
        label={commitment ? 'Yangi summa:' : 'Tayinlanadigan bonus:'}
        amount={amount}
        note={commitment ? undefined : "Keyinchalik qismlab to'lash mumkin — qoldiq avtomatik hisoblanadi"}
      />
      <EntryFooter
        state={state}
        label={commitment ? 'Saqlash' : 'Tayinlash'}
        busyLabel="Saqlanmoqda..."
        disabled={amount <= 0 || !isValidIsoDate(day) || isReasonMissing || isBelowPaid}
        onSave={submit}
        promises={promises}
      />
    </>
  )
}
