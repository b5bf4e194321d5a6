import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import type { Earlier } from '#/core/backend/storeOnce'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { RadioGroup } from '#/core/ui/form/RadioGroup'
import { Textarea } from '#/core/ui/form/Textarea'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, toast } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { TillWarning } from '#/sales/TillWarning'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import { DEFAULT_LOAN_SOURCE, LOAN_SOURCES, type LoanSource, loanSourceFields } from '../loans/LoanSourceBadge'
import { storeLoan } from '../loans/storeLoan'

type TakeLoanDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; onCreated: () => void }
type LoanEntry = { amount: number; note: string; source: LoanSource }
type Result = { ok: true; amount: string; description: string; earlier?: Earlier } | { ok: false; title: string; description?: string }

/** An employee takes a loan himself. What was typed stays until it is stored. */
export function TakeLoanDialog({ open, onOpenChange, onCreated }: TakeLoanDialogProps) {
  const { user, profile } = useAuth()
  const branchId = profile?.branch_id
  const today = useToday()
  const [amountText, setAmountText] = useState('')
  const [note, setNote] = useState('')
  const [source, setSource] = useState(DEFAULT_LOAN_SOURCE)
  const [wasOpen, setWasOpen] = useState(open)
  if (open !== wasOpen) {
    setWasOpen(open)
    if (open) setSource(DEFAULT_LOAN_SOURCE)
  }
  const smena = useSmenaSanaPreview(branchId, today, open)

  const { save, isSaving } = useSaveOnce(
    async (entry: LoanEntry, id, isRepeated): Promise<Result> => {
      if (entry.amount <= 0) return { ok: false, title: "Summa noto'g'ri" }
      if (!branchId) return { ok: false, title: 'Sizning filialingiz biriktirilmagan' }
      if (!user) return { ok: false, title: 'Xato', description: 'Foydalanuvchi topilmadi' }
      const loan = {
        user_id: user.id,
        branch_id: branchId,
        ...loanSourceFields(entry.source, branchId),
        miqdor: entry.amount,
        qoldiq: entry.amount,
        sabab: entry.note || null,
        note: entry.note || null,
        status: 'active' as const,
        created_by: user.id,
      }
      try {
        const { amount, ...stored } = await storeLoan(loan, id, isRepeated)
        return { ok: true, amount: `${formatUz(amount)} so'm`, ...stored }
      } catch (error) {
        return { ok: false, title: 'Xato', description: toFriendlyError(error) }
      }
    },
    { name: 'own_loan', about: null, beside: ['note'] },
  )

  async function take() {
    const taken = await save({ amount: toAmount(amountText), note: note.trim(), source })
    if (!taken) return
    if (!taken.ok) return toast({ ...taken, destructive: true })
    hapticSuccess()
    if (taken.earlier) tellEarlier(taken.amount, taken.earlier)
    else notify.success("✅ Qarz qo'shildi", { description: `${taken.amount}. ${taken.description}` })
    setAmountText('')
    setNote('')
    onOpenChange(false)
    onCreated()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yangi qarz olish</DialogTitle>
        </DialogHeader>
        <Field label="Summa (so'm) *">
          <MoneyInput value={amountText} onChange={setAmountText} className="h-14 font-bold text-xl" />
        </Field>
        <RadioGroup label="Manba" value={source} onChange={setSource} options={LOAN_SOURCES} disabled={isSaving} />
        <Field label="Izoh (ixtiyoriy)">
          <Textarea maxLength={300} placeholder="Masalan: avans" value={note} onChange={(event) => setNote(event.target.value)} />
        </Field>
        <TillWarning branchId={source === 'branch' ? branchId : null} amount={toAmount(amountText)} />
        <SmenaWarningBanner date={today} previewDate={smena.data} failed={smena.isError} />
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={() => onOpenChange(false)}>
            Bekor qilish
          </Button>
          <Button busy={isSaving} disabled={!amountText} onClick={take}>
            Tasdiqlash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
