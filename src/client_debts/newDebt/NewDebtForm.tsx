import { type FormEvent, useEffect, useRef, useState } from 'react'
import { formatUz } from '#/core/numberFormat'
import { canRecordSound } from '#/core/soundRecorder'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { PhotoPicker } from '#/core/ui/form/PhotoPicker'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { Tabs } from '#/core/ui/Tabs'
import { DueDatePicker } from '../attachments/DueDatePicker'
import { shrinkDebtPhoto } from '../attachments/debtFiles'
import { VoiceNoteRecorder } from '../attachments/VoiceNoteRecorder'
import { ClientFields } from './ClientFields'
import {
  type DebtEntry,
  describeMatch,
  emptyEntry,
  findGap,
  type KnownClient,
  type NewDebtPrefill,
  type TypedDebt,
  takeName,
} from './debtEntry'
import { useKnownClients } from './useKnownClients'

const KINDS = [
  { value: 'new', label: 'Yangi qarz' },
  { value: 'imported', label: 'Eski qarz' },
] as const

type NewDebtFormProps = {
  /** Of the user; who has none, or works for all, chooses one. */
  branchId: string
  canChooseBranch: boolean
  prefill?: NewDebtPrefill
  isSaving: boolean
  /** Answers whether the debt is stored. */
  onSave: (entry: DebtEntry, client: KnownClient) => Promise<boolean>
  onClose: () => void
  onOpenClient: (branchId: string, key: string) => void
}

/** Its content lives as long as the dialog is open. */
export function NewDebtForm({ branchId, canChooseBranch, prefill, isSaving, onSave, onClose, onOpenClient }: NewDebtFormProps) {
  const [typed, setEntry] = useState(() => emptyEntry(branchId, prefill))
  // The director may be correcting the client meanwhile.
  const entry = prefill ? { ...typed, client_name: prefill.client_name, phone: prefill.phone } : typed
  const [isChecked, setIsChecked] = useState(false)
  function change(changes: Partial<DebtEntry>) {
    setIsChecked(false)
    setEntry((current) => ({ ...current, ...changes }))
  }
  const [isShrinking, setIsShrinking] = useState(false)
  const isOpen = useRef(true)
  useEffect(() => {
    isOpen.current = true
    return () => {
      isOpen.current = false
    }
  }, [])
  const isFixed = prefill !== undefined
  const gap = isChecked ? findGap(entry, isFixed) : undefined
  const errorOf = (field: keyof TypedDebt) => gap?.field === field && gap.title
  const known = useKnownClients(entry, isFixed, (matches) => setEntry((current) => takeName(current, matches)))
  const isBlocked = known.own?.is_blocked ?? false

  function openClient(branch: string, key: string) {
    onClose()
    onOpenClient(branch, key)
  }

  /** A debt saved meanwhile would go without its photo. */
  async function shrink(file: File) {
    setIsShrinking(true)
    return shrinkDebtPhoto(file).finally(() => setIsShrinking(false))
  }

  async function submit(event: FormEvent) {
    event.preventDefault()
    if (isShrinking) return
    setIsChecked(true)
    const isStored = await onSave(entry, describeMatch(known.own, prefill))
    // It may have been closed meanwhile, and opened for somebody else.
    if (isStored && isOpen.current) onClose()
  }

  return (
    <form onSubmit={submit} noValidate className="grid gap-4">
      <Tabs label="Qarz turi" value={entry.kind} onChange={(kind) => change({ kind })} tabs={KINDS} />
      <ClientFields
        entry={entry}
        isFixed={isFixed}
        canChooseBranch={canChooseBranch}
        known={known}
        errorOf={errorOf}
        onChange={change}
        onOpenClient={openClient}
      />
      <Field label="Summa (so'm)" required error={errorOf('amount')}>
        <MoneyInput value={entry.amount} onChange={(amount) => change({ amount })} className="h-14 font-bold text-xl" />
      </Field>
      <Field label="Qaytarish sanasi" required error={errorOf('due_date')}>
        <DueDatePicker value={entry.due_date} onChange={(due_date) => change({ due_date })} />
      </Field>
      <Field label={<Optional>Nima uchun / sabab</Optional>}>
        <Textarea
          rows={2}
          placeholder="Mahsulot 1, Mahsulot 2 ..."
          value={entry.notes}
          onChange={(event) => change({ notes: event.target.value })}
        />
      </Field>
      <Field label={<Optional>Rasm</Optional>}>
        <PhotoPicker
          label="Qarz uchun ilova rasmi"
          pictures={entry.photo ? [entry.photo] : []}
          onChange={([photo]) => change({ photo: typeof photo === 'object' ? photo : undefined })}
          shrink={shrink}
          upload={isSaving ? 'running' : undefined}
        />
      </Field>
      {canRecordSound() && (
        <div className="grid gap-2">
          <p className="label">
            <Optional>Ovozli xabar</Optional>
          </p>
          <VoiceNoteRecorder value={entry.voice} onChange={(voice) => change({ voice })} disabled={isSaving} />
        </div>
      )}
      {entry.kind === 'new' && prefill && prefill.clientLimit > 0 && (
        <p className="text-ink-2 text-sm">
          Mijoz limiti: {formatUz(prefill.clientLimit)} · Hozirgi qoldiq: {formatUz(prefill.currentRemaining)}
        </p>
      )}
      {entry.kind === 'imported' && <Notice title="Eski qarz kassaga chiqim bo'lib yozilmaydi va limitga kirmaydi." />}
      <DialogFooter>
        <Button type="submit" busy={isSaving} disabled={isBlocked || isShrinking}>
          {isBlocked ? "Mijoz to'xtatilgan" : 'Saqlash'}
        </Button>
      </DialogFooter>
    </form>
  )
}

const Optional = ({ children }: { children: string }) => (
  <>
    {children} <span className="font-normal text-ink-3">(ixtiyoriy)</span>
  </>
)
