import { Trash2 } from 'lucide-react'
import { useState } from 'react'
import { MIN_REASON } from '#/core/auditActions'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { tashkentDate } from '#/core/tashkent'
import { Amount } from '#/core/ui/Amount'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { notify, toast } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { shiftDateOf } from '#/sales/smena'
import { howToCorrect } from '#/sales/wrongAmount'
import type { StaffLoan } from './debtQueries'
import { repaymentsWithout } from './employeeDebts'
import { deleteLoan } from './repayDebt'

type DeleteEmployeeLoanDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  loan: StaffLoan | undefined
  /** All that the reader sees. */
  loans: readonly StaffLoan[]
  nameOf: (userId: string) => string
  onDeleted?: () => void
}

/** Asks why before a loan is taken back. */
export function DeleteEmployeeLoanDialog({ open, onOpenChange, loan, loans, nameOf, onDeleted }: DeleteEmployeeLoanDialogProps) {
  const { user, profile } = useAuth()
  const shown = useLastShown(loan)
  const [text, setText] = useState('')
  const reason = text.trim()
  const tookCash = shown?.source !== 'director' && !shown?.debt_source
  const { moved, left } = shown ? repaymentsWithout(shown, loans) : { moved: 0, left: 0 }
  const { save, isSaving } = useSaveOnce(
    (entry: { loanId: string; reason: string }, _id, isRepeated) => deleteLoan(entry.loanId, entry.reason, user?.id, { isRepeated }),
    { name: 'loan_delete', about: ({ loanId }) => loanId },
  )

  async function remove() {
    if (!shown) return
    const result = await save({ loanId: shown.id, reason })
    if (!result) return
    if (!result.ok) return toast({ title: result.title, description: result.error, destructive: true })
    notify.success("✅ Qarz o'chirildi", { description: tookCash && 'Kassa balansi qaytarildi' })
    setText('')
    onOpenChange(false)
    onDeleted?.()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="text-destructive">
            <Trash2 aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5" />
            Qarzni o'chirish
          </DialogTitle>
        </DialogHeader>
        {shown && tookCash && isDirector(profile?.role) && <p>{howToCorrect(tashkentDate(shown.created_at))}</p>}
        <Notice
          tone="destructive"
          title={
            <>
              {shown && `${nameOf(shown.user_id)} · ${formatDateDmy(shiftDateOf(shown))}`}
              <br />
              Summa: <Amount value={shown?.miqdor ?? 0} unit="so'm" />
            </>
          }
        >
          {tookCash && 'Kassa balansi avto-qaytariladi. '}Bu amalni qaytarib bo'lmaydi.
          {moved > 0 && ` Unga to'langan ${fmtSom(moved)} xodimning boshqa qarzlariga o'tadi.`}
          {left > 0 && ` To'langan ${fmtSom(left)} to'g'ri qarzga o'tadi, agar uni bugun kiritsangiz.`}
        </Notice>
        <Field label={`Sabab * (min ${MIN_REASON} belgi)`}>
          <Textarea
            data-autofocus
            placeholder="Masalan: xato kiritildi"
            value={text}
            disabled={isSaving}
            onChange={(event) => setText(event.target.value)}
          />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={() => onOpenChange(false)}>
            Bekor
          </Button>
          <Button variant="destructive" busy={isSaving} disabled={reason.length < MIN_REASON} onClick={remove}>
            O'chirish
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
