import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, showError } from '#/core/ui/toast'
import { askForLeave } from './leaveRequests'

const EMPTY: { from: DayKey | ''; to: DayKey | ''; reason: string } = { from: '', to: '', reason: '' }

type NewLeaveDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; onSaved: () => unknown }

/** What was entered stays when the dialog is closed, until it has been sent. */
export function NewLeaveDialog({ open, onOpenChange, onSaved }: NewLeaveDialogProps) {
  const { user, profile } = useAuth()
  const [entry, setEntry] = useState(EMPTY)
  const { save, isSaving } = useSaveOnce(askForLeave, {
    name: 'leave_new',
    about: null,
    formerly: ({ userId, ...asked }) => ({ userId, name: profile?.ism, ...asked }),
  })
  const change = (part: Partial<typeof EMPTY>) => setEntry({ ...entry, ...part })

  async function submit() {
    if (!user) return
    if (!entry.from || !entry.to) return showError('Sanalarni tanlang')
    if (entry.to < entry.from) return showError("Tugash sanasi boshlanishdan keyin bo'lishi kerak")
    const result = await save({ userId: user.id, ...entry })
    if (!result) return
    if (!result.ok) return showError(result.error)
    if (result.earlier) tellEarlier(result.days, result.earlier)
    else notify.success('Muvaffaqiyat', { description: "Dam olish so'rovi yuborildi" })
    setEntry(EMPTY)
    onOpenChange(false)
    onSaved()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yangi dam olish so'rovi</DialogTitle>
        </DialogHeader>
        <Field label="Boshlanish sanasi" required>
          <DayPicker value={entry.from} onChange={(from) => change({ from })} />
        </Field>
        <Field label="Tugash sanasi" required>
          <DayPicker value={entry.to} onChange={(to) => change({ to })} />
        </Field>
        <Field label="Sabab / Izoh">
          <Textarea
            placeholder="Dam olish sababi..."
            value={entry.reason}
            disabled={isSaving}
            onChange={(event) => change({ reason: event.target.value })}
          />
        </Field>
        <DialogFooter>
          <Button busy={isSaving} disabled={!entry.from || !entry.to} onClick={() => void submit()}>
            Yuborish
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
