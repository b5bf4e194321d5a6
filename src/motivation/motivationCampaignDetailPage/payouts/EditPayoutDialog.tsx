import { useState } from 'react'
import { MIN_REASON } from '#/core/auditActions'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import type { MotivationPayout } from '../../campaign'
import { useSellers } from '../../campaigns/useSellers'
import { editPayout, type PayoutCorrection } from './payBonus'

type EditPayoutDialogProps = {
  /** None closes the dialog. */
  payout: MotivationPayout | undefined
  onClose: () => void
  onSaved: () => void
}

export function EditPayoutDialog({ payout, onClose, onSaved }: EditPayoutDialogProps) {
  const shown = useLastShown(payout)
  const sellerOf = useSellers()
  const { save, isSaving } = useSaveOnce(editPayout)

  async function submit(correction: PayoutCorrection) {
    if (!(toAmount(correction.amount) > 0)) return notify.error("Miqdor noto'g'ri")
    if (correction.reason.trim().length < MIN_REASON) return notify.error(`Sabab kamida ${MIN_REASON} belgi`)
    const result = await save(correction)
    if (!result) return
    if (!result.ok) return notify.error(result.error)
    hapticSuccess()
    notify.success("To'lov yangilandi")
    onSaved()
    onClose()
  }

  return (
    <Dialog open={payout !== undefined} onOpenChange={(next) => !next && !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>To'lovni tahrirlash</DialogTitle>
          <DialogDescription>{shown && `${sellerOf(shown.employee_id).name} · ${shown.sana}`}</DialogDescription>
        </DialogHeader>
        {shown && <EditForm key={shown.id} payout={shown} isSaving={isSaving} onCancel={onClose} onSubmit={submit} />}
      </DialogContent>
    </Dialog>
  )
}

type EditFormProps = {
  payout: MotivationPayout
  isSaving: boolean
  onCancel: () => void
  onSubmit: (correction: PayoutCorrection) => void
}

function EditForm({ payout, isSaving, onCancel, onSubmit }: EditFormProps) {
  const [entry, setEntry] = useState({ payout, amount: String(payout.amount), note: payout.note ?? '', reason: '' })
  return (
    <>
      <Field label="Yangi miqdor">
        <MoneyInput
          value={entry.amount}
          disabled={isSaving}
          onChange={(amount) => setEntry({ ...entry, amount })}
          className="h-14 font-bold text-xl"
        />
      </Field>
      <Field label="Izoh">
        <Input value={entry.note} disabled={isSaving} onChange={(event) => setEntry({ ...entry, note: event.target.value })} />
      </Field>
      <Field label="O'zgartirish sababi *">
        <Textarea
          rows={2}
          placeholder="Kamida 5 belgi"
          value={entry.reason}
          disabled={isSaving}
          onChange={(event) => setEntry({ ...entry, reason: event.target.value })}
        />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button busy={isSaving} onClick={() => onSubmit(entry)}>
          Saqlash
        </Button>
      </DialogFooter>
    </>
  )
}
