import { TriangleAlert } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { MIN_REASON } from '#/core/auditActions'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { Button } from './Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from './Dialog'
import { Notice } from './Notice'

/** Also what confirms where a payment is cancelled: the way out has another word then. */
const CANCEL = 'Bekor qilish'

type ReasonDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: ReactNode
  description?: ReactNode
  warning?: ReactNode
  /** More to know before. */
  notice?: ReactNode
  confirmLabel?: string
  destructive?: boolean
  loading?: boolean
  /** Gets the reason without blanks around it. The caller shows a failure, and closes the dialog after a success. */
  onConfirm: (reason: string) => unknown
}

/** Asks why before a record is deleted or changed. It stays open while the work runs. */
export function ReasonDialog({ open, onOpenChange, loading = false, onConfirm, ...texts }: ReasonDialogProps) {
  const { save, isSaving } = useSaveOnce(async (reason: string) => {
    await onConfirm(reason)
    return { ok: true }
  })
  const busy = isSaving || loading

  return (
    <Dialog open={open} onOpenChange={(next) => !busy && onOpenChange(next)}>
      <DialogContent>
        <ReasonForm {...texts} busy={busy} onCancel={() => onOpenChange(false)} onConfirm={save} />
      </DialogContent>
    </Dialog>
  )
}

type ReasonFormProps = Pick<ReasonDialogProps, 'title' | 'description' | 'warning' | 'notice' | 'confirmLabel' | 'destructive'> & {
  busy: boolean
  onCancel: () => void
  onConfirm: (reason: string) => void
}

function ReasonForm({
  title,
  description,
  warning,
  notice,
  confirmLabel = 'Tasdiqlash',
  destructive = false,
  busy,
  onCancel,
  onConfirm,
}: ReasonFormProps) {
  const [text, setText] = useState('')
  const reason = text.trim()
  const isLongEnough = reason.length >= MIN_REASON

  return (
    <>
      <DialogHeader>
        <DialogTitle>
          {destructive && <TriangleAlert aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-destructive" />}
          {title}
        </DialogTitle>
        {description && <DialogDescription>{description}</DialogDescription>}
      </DialogHeader>
      {notice}
      {/* It names the record: above the field it stays in sight while the keyboard covers half of the screen. */}
      {warning && <Notice title={warning} tone={destructive ? 'destructive' : 'neutral'} />}
      <Field
        label={
          <>
            Sabab * <span className="font-normal text-ink-3">(kamida {MIN_REASON} belgi)</span>
          </>
        }
        hint={
          <span className={isLongEnough ? 'text-success' : undefined}>
            {reason.length}/{MIN_REASON} belgi{isLongEnough && ' ✓'}
          </span>
        }
      >
        <Textarea
          data-autofocus
          rows={3}
          placeholder="Nima uchun bu amalni bajaryapsiz?"
          value={text}
          disabled={busy}
          onChange={(event) => setText(event.target.value)}
        />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={busy} onClick={onCancel}>
          {confirmLabel === CANCEL ? 'Yopish' : CANCEL}
        </Button>
        <Button variant={destructive ? 'destructive' : 'primary'} disabled={!isLongEnough} busy={busy} onClick={() => onConfirm(reason)}>
          {confirmLabel}
        </Button>
      </DialogFooter>
    </>
  )
}
