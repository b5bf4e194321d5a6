/*
 * Lets a user correct the amounts and the day of one salary payment. The form keeps what was
 * stored when it opened beside what was typed since, and derives the amounts, the previews and the
 * changes to send from these two. On saving it passes one correction up to the dialog, which
 * checks it, sends it to the backend and then tells the parent. The figures the user saw travel
 * along with the changes.
 */
import { useState } from 'react'
import { editSalaryPayment, MIN_REASON } from '#/core/auditActions'
import { toFriendlyError } from '#/core/backend/errors'
import { parseYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSignedSom, formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { notify, toast } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { useTashkentToday } from '#/core/useToday'
import {
  type Amounts,
  CORRECTED_AMOUNTS,
  type CorrectedField,
  changesCycle,
  correctAmounts,
  findCorrectionMistake,
  readAmounts,
  type SalaryLogRow,
} from './paymentLog'

/**
 * Taken from the label table, so a field added there gets its input here and takes part in the
 * comparison with the stored amounts.
 */
const AMOUNT_FIELDS = Object.keys(CORRECTED_AMOUNTS) as CorrectedField[]

type EditSalaryPaymentDialogProps = { payment: SalaryLogRow | null; onClose: () => void; onSuccess: () => void }
/**
 * The full amounts are there for the check before saving, while changes holds just what is sent.
 * The figures from the opening of the form go along as seen.
 */
type Correction = { amounts: Amounts; changes: Partial<Amounts> & { payment_date?: string }; seen: Amounts; reason: string }

/** Corrects a payment. The backend brings its expense, the cash and the loans in line with it. */
export function EditSalaryPaymentDialog({ payment, onClose, onSuccess }: EditSalaryPaymentDialogProps) {
  const shown = useLastShown(payment)
  // Failures come back as values and are not thrown, so that correct() can show a backend error
  // and a mistake in the input in the same way.
  const { save, isSaving } = useSaveOnce(async ({ changes, seen, reason }: Correction) => {
    try {
      if (payment) await editSalaryPayment(payment.id, changes, reason, seen)
      return { ok: true as const }
    } catch (error) {
      return { ok: false as const, error: toFriendlyError(error, 'Tahrirlash amalga oshmadi') }
    }
  })

  async function correct(correction: Correction) {
    // A mistake found here ends the attempt before a request is made. For example, withholding 501
    // of a wage of 500 is refused.
    const mistake = findCorrectionMistake(correction.amounts)
    const result = mistake ? { ok: false as const, error: mistake } : await save(correction)
    // Without a result there is neither a success nor an error to tell, so the dialog stays as it
    // is.
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    notify.success('Muvaffaqiyat', { description: "Oylik to'lovi tahrirlandi" })
    onSuccess()
    onClose()
  }

  // A request to close is ignored while a save is running, so the form and what was typed in it
  // remain if the save fails.
  return (
    <Dialog open={payment !== null} onOpenChange={(open) => !open && !isSaving && onClose()}>
      <DialogContent>{shown && <EditForm payment={shown} isSaving={isSaving} onSave={correct} onClose={onClose} />}</DialogContent>
    </Dialog>
  )
}

type EditFormProps = { payment: SalaryLogRow; isSaving: boolean; onSave: (correction: Correction) => void; onClose: () => void }

/** It lives as long as the dialog is open. */
function EditForm({ payment, isSaving, onSave, onClose }: EditFormProps) {
  // Copied once, when the form mounts. If the list is read again meanwhile, the comparisons and
  // the figures sent as seen still belong to what the user had before him.
  const [stored] = useState(() => ({ ...readAmounts(payment), day: payment.pay_date }))
  // Holds the touched fields and no others. An untouched field is missing here and shows the
  // derived amount, while a cleared one is an empty string, which stays empty in the input and
  // counts as 0.
  const [typed, setTyped] = useState<Partial<Record<CorrectedField, string>>>({})
  const [day, setDay] = useState(stored.day)
  const [text, setText] = useState('')

  // Spaces at the ends do not count towards the minimum and are not sent.
  const reason = text.trim()
  const isLongEnough = reason.length >= MIN_REASON
  // Until the cash is typed itself it follows the other two fields: with 1000 less 200 stored, a
  // wage of 1100 gives 900 in cash.
  const amounts = correctAmounts(stored, typed)
  const grossChange = sumMoney([amounts.jami_maosh, -stored.jami_maosh])
  // The preview turns the sign round, because what is withheld pays off the loan. Lowering it from
  // 200 to 100 gives −100 here and is shown as +100 on the loan balance.
  const deductionChange = sumMoney([amounts.loan_deduction, -stored.loan_deduction])
  // An empty day is no move, so no empty date is sent.
  const isMoved = day !== '' && day !== stored.day
  // Whoever only moves the payment leaves its amounts as they are by now.
  const isOnlyMoved = isMoved && AMOUNT_FIELDS.every((field) => amounts[field] === stored[field])
  // A spread false adds nothing. A mere move therefore sends payment_date alone, a changed amount
  // sends all five amounts, and both together send everything. If nothing was changed, the amounts
  // are still sent as they were.
  const changes = { ...(!isOnlyMoved && amounts), ...(isMoved && { payment_date: day }) }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Oylikni tahrirlash — {payment.ism}</DialogTitle>
      </DialogHeader>
      <Notice title={`${payment.oy}/${payment.yil} davri`}>
        <p>
          Eski: jami {formatUz(stored.jami_maosh)} • qarz ushlash {formatUz(stored.loan_deduction)} • naqd {formatUz(stored.paid_amount)}
        </p>
        <p>⚠️ Tahrirlash xarajatni ham, qarz qoldig'ini ham avtomatik to'g'irlaydi</p>
      </Notice>
      <div className="grid grid-cols-2 gap-3 *:first:col-span-2">
        {AMOUNT_FIELDS.map((field) => (
          <Field key={field} label={CORRECTED_AMOUNTS[field]}>
            <MoneyInput
              value={typed[field] ?? String(amounts[field])}
              onChange={(value) => setTyped((current) => ({ ...current, [field]: value }))}
            />
          </Field>
        ))}
      </div>
      <Field label="To'lov sanasi">
        <DayPicker value={day} onChange={setDay} last={parseYmd(useTashkentToday())} />
      </Field>
      <div className="grid gap-1 font-medium text-sm empty:hidden">
        {grossChange !== 0 && (
          <p className={grossChange > 0 ? 'text-destructive' : 'text-success'}>Xarajat o'zgarishi: {fmtSignedSom(grossChange)}</p>
        )}
        {deductionChange !== 0 && (
          <p className={deductionChange > 0 ? 'text-success' : 'text-destructive'}>
            Qarz balansiga: {deductionChange > 0 ? '−' : '+'}
            {formatUz(Math.abs(deductionChange))}
          </p>
        )}
        {isMoved && (
          <p>
            Xarajat, kassa{changesCycle(payment, day) && ' va davr'} {day} sanasiga ko'chiriladi
          </p>
        )}
      </div>
      <Field
        label={`Tahrirlash sababi * (min ${MIN_REASON})`}
        hint={
          <span className={classes(isLongEnough && 'text-success')}>
            {reason.length}/{MIN_REASON}
            {isLongEnough && ' ✓'}
          </span>
        }
      >
        <Textarea rows={2} placeholder="Nima uchun tahrirlanyapti?" value={text} onChange={(event) => setText(event.target.value)} />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          Bekor
        </Button>
        <Button busy={isSaving} disabled={!isLongEnough} onClick={() => onSave({ amounts, changes, seen: readAmounts(stored), reason })}>
          Saqlash
        </Button>
      </DialogFooter>
    </>
  )
}
