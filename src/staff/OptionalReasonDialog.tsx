import { type ReactNode, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'

type OptionalReasonDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: ReactNode
  /** What will happen. */
  children: ReactNode
  /** What to know before. */
  notice?: ReactNode
  label?: string
  placeholder: string
  confirmLabel: string
  cancelLabel?: string
  destructive?: boolean
  busy: boolean
  /** Gets the reason as typed. The caller shows a failure, and closes the dialog after a success. */
  onConfirm: (reason: string) => void
}

/** Asks before a person or his contract is set aside. Unlike `ReasonDialog` it takes no reason, too. */
export function OptionalReasonDialog({ open, onOpenChange, busy, ...form }: OptionalReasonDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(next) => !busy && onOpenChange(next)}>
      <DialogContent>
        <ReasonForm {...form} busy={busy} onCancel={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}

type ReasonFormProps = Omit<OptionalReasonDialogProps, 'open' | 'onOpenChange'> & { onCancel: () => void }

function ReasonForm({
  title,
  children,
  notice,
  label = 'Sabab (ixtiyoriy)',
  placeholder,
  confirmLabel,
  cancelLabel = 'Bekor qilish',
  destructive,
  busy,
  onConfirm,
  onCancel,
}: ReasonFormProps) {
  const [reason, setReason] = useState('')
  return (
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{children}</DialogDescription>
      </DialogHeader>
      {notice}
      <Field label={label}>
        <Textarea rows={3} placeholder={placeholder} value={reason} disabled={busy} onChange={(event) => setReason(event.target.value)} />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={busy} onClick={onCancel}>
          {cancelLabel}
        </Button>
        <Button variant={destructive ? 'destructive' : 'primary'} busy={busy} onClick={() => onConfirm(reason)}>
          {confirmLabel}
        </Button>
      </DialogFooter>
    </>
  )
}
