import { X } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'

const MIN_LENGTH = 5

type RejectTransferDialogProps = {
  which: ReactNode
  amount: number
  busy: boolean
  onClose: () => void
  onConfirm: (reason: string) => void
}

export function RejectTransferDialog({ which, amount, busy, onClose, onConfirm }: RejectTransferDialogProps) {
  const [text, setText] = useState('')
  const reason = text.trim()
  const isLongEnough = reason.length >= MIN_LENGTH
  return (
    <Dialog open onOpenChange={() => !busy && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <X aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-destructive" />
            Transferni rad etish
          </DialogTitle>
          <DialogDescription>
            {which}
            {fmtSom(amount)} yuboruvchi filial balansiga qaytariladi.
          </DialogDescription>
        </DialogHeader>
        <Field label="Rad etish sababi" required error={text !== '' && !isLongEnough && 'Kamida 5 belgi kiriting'}>
          <Textarea
            data-autofocus
            rows={3}
            placeholder="Masalan: summa noto'g'ri ko'rsatilgan"
            value={text}
            disabled={busy}
            onChange={(event) => setText(event.target.value)}
          />
        </Field>
        <DialogFooter>
          <Button variant="outline" disabled={busy} onClick={onClose}>
            Bekor qilish
          </Button>
          <Button variant="destructive" busy={busy} disabled={!isLongEnough} onClick={() => onConfirm(reason)}>
            Rad etish
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
