import { useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { useLastShown } from '#/core/ui/useLastShown'
import type { SupplierReturnRow } from './supplierReturns'

/** What became of a correction; a failure has been shown. */
type Outcome = { ok: boolean }

export type ReturnCorrection = { kind: 'edit' | 'delete'; row: SupplierReturnRow }

export type CorrectReturns = {
  onEdit: (row: SupplierReturnRow, edit: { miqdor: number; sabab: string }, reason: string) => Promise<Outcome>
  onDelete: (row: SupplierReturnRow, reason: string) => Promise<Outcome>
}

type ReturnCorrectionsProps = CorrectReturns & { correction?: ReturnCorrection; onClose: () => void }

const MIN_REASON_LENGTH = 5

/** The director corrects a return or takes it back, and says why. The dialog stays until that has worked. */
export function ReturnCorrections({ correction, onClose, onEdit, onDelete }: ReturnCorrectionsProps) {
  const shown = useLastShown(correction)
  const { save, isSaving } = useSaveOnce((work: () => Promise<Outcome>) => work())
  const run = async (work: () => Promise<Outcome>) => {
    if ((await save(work))?.ok) onClose()
  }
  const form = { isSaving, onCancel: onClose }
  return (
    <Dialog open={correction !== undefined} onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        {shown?.kind === 'edit' && (
          <EditForm {...form} row={shown.row} onSave={(edit, reason) => run(() => onEdit(shown.row, edit, reason))} />
        )}
        {shown?.kind === 'delete' && (
          <DeleteForm {...form} row={shown.row} onConfirm={(reason) => run(() => onDelete(shown.row, reason))} />
        )}
      </DialogContent>
    </Dialog>
  )
}

type FormProps = { row: SupplierReturnRow; isSaving: boolean; onCancel: () => void }

function EditForm({
  row,
  isSaving,
  onCancel,
  onSave,
}: FormProps & { onSave: (edit: { miqdor: number; sabab: string }, reason: string) => void }) {
  const [miqdor, setMiqdor] = useState(String(row.miqdor))
  const [sabab, setSabab] = useState(row.sabab ?? '')
  const [reason, setReason] = useState('')
  const amount = toAmount(miqdor)
  return (
    <>
      <DialogHeader>
        <DialogTitle>Qaytarishni tahrirlash</DialogTitle>
        <DialogDescription>{describeReturn(row)}</DialogDescription>
      </DialogHeader>
      <Field label="Summa" required>
        <MoneyInput value={miqdor} onChange={setMiqdor} className="h-14 font-semibold text-xl" />
      </Field>
      <Field label="Izoh">
        <Input value={sabab} enterKeyHint="next" onChange={(event) => setSabab(event.target.value)} />
      </Field>
      <ReasonField label="Tahrir sababi" placeholder="Audit jurnaliga yoziladi" value={reason} onChange={setReason} />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor qilish
        </Button>
        <Button
          busy={isSaving}
          disabled={amount <= 0 || !isLongEnough(reason)}
          onClick={() => onSave({ miqdor: amount, sabab: sabab.trim() }, reason.trim())}
        >
          Saqlash
        </Button>
      </DialogFooter>
    </>
  )
}

function DeleteForm({ row, isSaving, onCancel, onConfirm }: FormProps & { onConfirm: (reason: string) => void }) {
  const [reason, setReason] = useState('')
  return (
    <>
      <DialogHeader>
        <DialogTitle>Qaytarishni bekor qilish</DialogTitle>
        <DialogDescription>
          <span className="block">{describeReturn(row)}</span>
          {formatUz(toAmount(row.miqdor))} so'm — {row.sabab}
        </DialogDescription>
      </DialogHeader>
      <ReasonField label="O'chirish sababi" value={reason} onChange={setReason} />
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button variant="destructive" busy={isSaving} disabled={!isLongEnough(reason)} onClick={() => onConfirm(reason.trim())}>
          O'chirish
        </Button>
      </DialogFooter>
    </>
  )
}

const describeReturn = ({ suppliers, sana }: SupplierReturnRow) => [suppliers?.nom, formatDateDmy(sana)].filter(Boolean).join(' · ')

const isLongEnough = (reason: string) => reason.trim().length >= MIN_REASON_LENGTH

type ReasonFieldProps = { label: string; placeholder?: string; value: string; onChange: (value: string) => void }

function ReasonField({ label, placeholder, value, onChange }: ReasonFieldProps) {
  return (
    <Field
      label={
        <>
          {label} * <span className="font-normal text-ink-3">(kamida {MIN_REASON_LENGTH} belgi)</span>
        </>
      }
    >
      <Textarea placeholder={placeholder} value={value} onChange={(event) => onChange(event.target.value)} />
    </Field>
  )
}
