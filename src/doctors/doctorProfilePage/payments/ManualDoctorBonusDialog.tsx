import { useState } from 'react'
import { type DayKey, isValidIsoDate, todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useAuth } from '#/core/session/useAuth'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { notify } from '#/core/ui/toast'
import { TillWarning } from '#/sales/TillWarning'
import { DayField } from '../../entry/DayField'
import { EntryDialog, EntryFields, EntryFooter } from '../../entry/EntryDialog'
import type { EntryState } from '../../entry/useEntry'
import { payManualBonus } from '../doctorBonus'
import type { DoctorBonusPayment } from '../profileQuery'
import { Summary } from './Summary'
import { usePaymentEntry } from './usePaymentEntry'

type ManualBonus = { amount: number; day: DayKey; note: string; payerId: string }

type ManualDoctorBonusDialogProps = {
  open: boolean
  onClose: () => void
  doctorId: string
  doctorName: string
  branchId: string
  /** All that he got, as it stands now. */
  payments: readonly DoctorBonusPayment[]
  onPaid: () => void
}

/** Pays a doctor for something else than his products. */
export function ManualDoctorBonusDialog(props: ManualDoctorBonusDialogProps) {
  const { open, onClose, doctorId, doctorName, branchId, payments, onPaid } = props
  const { save, state } = usePaymentEntry({
    form: `doctor_manual_bonus_${doctorId}`,
    pay: ({ amount, day, note, payerId }: ManualBonus, attempt) =>
      payManualBonus({ doctorId, branchId, doctorName, amount, transactionDate: day, izoh: note, paidByUserId: payerId }, attempt),
    tell: ({ amount }) => notify.success(`${fmtSom(amount)} qo'shimcha bonus to'landi`),
    onClose,
    onPaid,
  })
  return (
    <EntryDialog open={open} title="Qo'shimcha bonus" state={state}>
      <ManualBonusForm branchId={branchId} payments={payments} state={state} onPay={save} />
    </EntryDialog>
  )
}

type ManualBonusFormProps = {
  branchId: string
  payments: readonly DoctorBonusPayment[]
  state: EntryState
  onPay: (bonus: ManualBonus) => unknown
}

function ManualBonusForm({ branchId, payments, state, onPay }: ManualBonusFormProps) {
  const { user } = useAuth()
  const [amountText, setAmountText] = useState('')
  const [day, setDay] = useState<DayKey | ''>(todayYmd)
  const [note, setNote] = useState('')
  const amount = toAmount(amountText)
  return (
    <>
      <EntryFields state={state}>
        <Field label="Summa *">
          <MoneyInput value={amountText} onChange={setAmountText} className="h-14 font-bold text-xl" />
        </Field>
        <DayField label="Sana *" value={day} onChange={setDay} />
        <Field label="Izoh">
          <Input placeholder="ixtiyoriy" value={note} onChange={(event) => setNote(event.target.value)} />
        </Field>
      </EntryFields>
      <Summary label="Qo'shimcha bonus:" amount={amount} note={'Xarajatga "Doctor Bonus" turi bilan yoziladi · mahsulotga bog\'lanmagan'} />
      <TillWarning branchId={branchId} amount={amount} />
      <EntryFooter
        state={state}
        label="To'lash"
        busyLabel="To'lanmoqda..."
        disabled={amount <= 0 || !isValidIsoDate(day)}
        onSave={() => (user ? onPay({ amount, day, note, payerId: user.id }) : notify.error('Foydalanuvchi topilmadi'))}
        payments={payments}
      />
    </>
  )
}
