import { Undo2 } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '#/core/ui/Button'
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { formatBonus } from '../bonusFigures'

export function ReturnHeader({ title, detail }: { title: string; detail: string | undefined }) {
  return (
    <DialogHeader>
      <DialogTitle>
        <Undo2 aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-warning" />
        {title}
      </DialogTitle>
      {detail && <DialogDescription>{detail}</DialogDescription>}
    </DialogHeader>
  )
}

type ReasonFieldProps = { label: ReactNode; value: string; disabled: boolean; onChange: (value: string) => void }

export function ReasonField({ label, value, disabled, onChange }: ReasonFieldProps) {
  return (
    <Field label={label}>
      <Textarea
        rows={2}
        placeholder="Mijoz qaytarib berdi..."
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
      />
    </Field>
  )
}

export function LostBonus({ bonus }: { bonus: number }) {
  return (
    <Notice
      tone="warning"
      className="py-2.5"
      title={
        <span className="flex flex-wrap justify-between gap-x-3">
          <span className="font-normal">Bonusdan ayriladi</span>
          <span className="amount ml-auto">-{formatBonus(bonus)} so'm</span>
        </span>
      }
    />
  )
}

type ReturnButtonsProps = { isSaving: boolean; isEmpty?: boolean; onCancel: () => void; onSubmit: () => void }

export function ReturnButtons({ isSaving, isEmpty, onCancel, onSubmit }: ReturnButtonsProps) {
  return (
    <DialogFooter>
      <Button variant="outline" disabled={isSaving} onClick={onCancel}>
        Bekor
      </Button>
      <Button busy={isSaving} disabled={isEmpty} onClick={onSubmit}>
        Qaytarish
      </Button>
    </DialogFooter>
  )
}
