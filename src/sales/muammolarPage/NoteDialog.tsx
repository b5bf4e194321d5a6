import { type ReactNode, useState } from 'react'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'

type NoteDialogProps = {
  title: string
  description: ReactNode
  label: string
  isSaving: boolean
  onClose: () => void
  /** The buttons at its foot. */
  children: (note: string) => ReactNode
}

/** Asks for a few words about a decision. */
export function NoteDialog({ title, description, label, isSaving, onClose, children }: NoteDialogProps) {
  const [note, setNote] = useState('')
  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </DialogHeader>
        <Field label={label}>
          <Textarea data-autofocus rows={2} value={note} disabled={isSaving} onChange={(event) => setNote(event.target.value)} />
        </Field>
        <DialogFooter>{children(note)}</DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
