import { Banknote } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, parseYmd } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { AmountRow } from '#/core/ui/Amount'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, toast } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { useToday } from '#/core/useToday'
import { type RepayTarget, repaidToDirector } from './employeeDebts'
import { type Repayment, repayDebt } from './repayDebt'

type RepayEmployeeDebtDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  target: RepayTarget | undefined
  nameOf: (userId: string) => string
  onPaid?: () => void
}

/** Takes money that an employee pays back. What was typed stays until a repayment is stored. */
export function RepayEmployeeDebtDialog({ open, onOpenChange, target, nameOf, onPaid }: RepayEmployeeDebtDialogProps) {
  const { user } = useAuth()
  const today = useToday()
  const shown = useLastShown(target)
  const [amountText, setAmountText] = useState('')
  const [note, setNote] = useState('')
  const [chosenDay, setChosenDay] = useState<DayKey | ''>('')
  const toDirector = shown ? repaidToDirector(toAmount(amountText), shown) : 0

  const { save, isSaving } = useSaveOnce((entry: Repayment, id, isRepeated) => repayDebt(entry, target, user?.id, { id, isRepeated }), {
    name: 'loan_repayment',
    about: ({ userId }) => userId,
    beside: ['note'],
  })

  async function repay() {
    if (!shown) return
    const amount = toAmount(amountText)
    const result = await save({ userId: shown.userId, amount, note: note.trim(), day: chosenDay })
    if (!result) return
    if (!result.ok) return toast({ title: result.title, description: result.error, destructive: true })
    hapticSuccess()
    const paid = `${formatUz(result.amount)} so'm`
    if (result.earlier) tellEarlier(paid, result.earlier)
    else notify.success("✅ To'lov qabul qilindi", { description: `${paid} umumiy qarzdan ayrildi` })
    setAmountText('')
    setNote('')
    setChosenDay('')
    onOpenChange(false)
    onPaid?.()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <Banknote aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5 text-success" />
            Qarz to'lash
          </DialogTitle>
          <DialogDescription>{shown && nameOf(shown.userId)}</DialogDescription>
        </DialogHeader>
        {shown && (
          <dl className="card">
            <AmountRow label="Umumiy qarz:" value={shown.totalDebt} unit="so'm" />
            <AmountRow label="Hozirgi qarzdorlik:" value={shown.totalRemaining} unit="so'm" total />
          </dl>
        )}
        <div className="grid gap-2">
          <Field label="To'lov summasi *">
            <MoneyInput value={amountText} onChange={setAmountText} className="h-14 font-bold text-xl" />
          </Field>
          <Button
            variant="quiet"
            size="small"
            className="justify-self-start"
            disabled={isSaving}
            onClick={() => setAmountText(String(shown?.totalRemaining ?? ''))}
          >
            To'liq to'lash ({formatUz(shown?.totalRemaining ?? 0)})
          </Button>
          {toDirector > 0 && (
            <p className="text-ink-2 text-sm">Direktordan olingan qarz uchun {fmtSom(toDirector)}: direktorga beriladi, kassaga kirmaydi</p>
          )}
        </div>
        <Field label="Izoh (ixtiyoriy)">
          <Textarea rows={2} maxLength={200} value={note} onChange={(event) => setNote(event.target.value)} />
        </Field>
        <Field label="To'lov sanasi *">
          <DayPicker value={chosenDay || today} onChange={setChosenDay} last={parseYmd(today)} />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={() => onOpenChange(false)}>
            Bekor
          </Button>
          <Button busy={isSaving} disabled={!amountText} onClick={repay}>
            Tasdiqlash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
