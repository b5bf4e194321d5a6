import { type FormEvent, useEffect, useRef, useState } from 'react'
import { formatUz } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { useBranches } from '#/core/query/referenceData'
import { canRecordSound } from '#/core/soundRecorder'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { PhoneInput } from '#/core/ui/form/PhoneInput'
import { PhotoPicker } from '#/core/ui/form/PhotoPicker'
import { Select } from '#/core/ui/form/Select'
import { Switch } from '#/core/ui/form/Switch'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { Spinner } from '#/core/ui/Spinner'
import { Tabs } from '#/core/ui/Tabs'
import { DueDatePicker } from '../attachments/DueDatePicker'
import { shrinkDebtPhoto } from '../attachments/debtFiles'
import { VoiceNoteRecorder } from '../attachments/VoiceNoteRecorder'
import { clientKeyOf } from '../clientDebts'
import { type DebtEntry, describeMatch, findGap, isPhoneComplete, type KnownClient, type NewDebtPrefill, type TypedDebt } from './debtEntry'
import { type ClientMatch, findClient } from './findClient'
import { KnownClientCard, OtherBranchNotice, SimilarClients } from './KnownClients'
import type { NewDebtDialogProps } from './NewDebtDialog'
import { useClientSearch } from './useClientSearch'

const KINDS = [
  { value: 'new', label: 'Yangi qarz' },
  { value: 'imported', label: 'Eski qarz' },
] as const

const emptyEntry = (branchId: string, prefill?: NewDebtPrefill): DebtEntry => ({
  kind: 'new',
  branch_id: prefill?.branch_id ?? branchId,
  client_name: prefill?.client_name ?? '',
  phone: prefill?.phone ?? '',
  hasNoPhone: false,
  address: prefill?.address ?? '',
  amount: '',
  due_date: '',
  notes: '',
  photo: undefined,
  voice: undefined,
})

type NewDebtFormProps = Omit<NewDebtDialogProps, 'open' | 'onOpenChange' | 'userId' | 'employee' | 'onSaved'> & {
  isSaving: boolean
  /** Answers whether the debt is stored. */
  onSave: (entry: DebtEntry, client: KnownClient) => Promise<boolean>
  onClose: () => void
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
  const branches = useBranches()
  const isLocked = prefill !== undefined
  const gap = isChecked ? findGap(entry, isLocked) : undefined
  const errorOf = (field: keyof TypedDebt) => gap?.field === field && gap.title
  const hasPhone = !entry.hasNoPhone && isPhoneComplete(entry.phone)

  /** A client of this branch keeps the name that he has. */
  const takeOver = (matches: readonly ClientMatch[], branch: string) => {
    const client = matches.find((match) => match.branch_id === branch)
    if (client) {
      setEntry((current) => ({ ...current, client_name: client.client_name, address: current.address || (client.address ?? '') }))
    }
  }
  const byPhone = useClientSearch(
    hasPhone && !isLocked ? entry.phone : '',
    350,
    (phone) => findClient({ phone }),
    (matches) => takeOver(matches, entry.branch_id),
  )
  const own = byPhone.matches.find((match) => match.branch_id === entry.branch_id)
  const others = byPhone.matches.filter((match) => match !== own)
  const isBlocked = own?.is_blocked ?? false

  const name = entry.client_name.trim()
  const byName = useClientSearch(!isLocked && !hasPhone && name.length >= 2 ? name : '', 300, (text) => findClient({ name: text }))
  const similar = byName.matches.filter((match) => match.phone || clientKeyOf(match.client_name, null) !== clientKeyOf(name, null))

  function choose(match: ClientMatch) {
    const phone = formatUzPhone(match.phone)
    if (phone) return change({ hasNoPhone: false, phone, client_name: match.client_name })
    onClose()
    onOpenClient(match.branch_id, match.key)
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
    const isStored = await onSave(entry, describeMatch(own, prefill))
    // It may have been closed meanwhile, and opened for somebody else.
    if (isStored && isOpen.current) onClose()
  }

  return (
    <form onSubmit={submit} noValidate className="grid gap-4">
      <Tabs label="Qarz turi" value={entry.kind} onChange={(kind) => change({ kind })} tabs={KINDS} />
      {canChooseBranch && !isLocked && (
        <Field label="Filial" required error={errorOf('branch_id')}>
          <Select
            value={entry.branch_id}
            onChange={(branch_id) => {
              change({ branch_id })
              takeOver(byPhone.matches, branch_id)
            }}
            placeholder="Filialni tanlang"
            options={(branches.data ?? []).map(({ id, nom }) => ({ value: id, label: nom }))}
          />
        </Field>
      )}
      <div className="grid gap-1">
        {!isLocked && (
          <Switch
            label="Telefoni yo'q"
            checked={entry.hasNoPhone}
            onChange={(hasNoPhone) => change({ hasNoPhone, phone: hasNoPhone ? '' : entry.phone })}
            className="py-1"
          />
        )}
        {!entry.hasNoPhone && (
          <Field
            label={
              <>
                Telefon
                {byPhone.isSearching && <Spinner className="-my-1 ml-2 inline" />}
              </>
            }
            required
            error={errorOf('phone')}
            hint={isLocked && "Telefon raqamini faqat direktor o'zgartiradi"}
          >
            <PhoneInput value={entry.phone} onChange={(phone) => change({ phone })} disabled={isLocked} />
          </Field>
        )}
      </div>
      {own && (
        <KnownClientCard
          client={own}
          showLimit={entry.kind === 'new'}
          onOpen={() => {
            onClose()
            onOpenClient(own.branch_id, own.key)
          }}
        />
      )}
      {others.map((match) => (
        <OtherBranchNotice key={`${match.branch_id}${match.key}`} client={match} />
      ))}
      <Field label="Mijoz ismi" required error={errorOf('client_name')} hint={own && 'Ism mavjud mijozdan olindi'}>
        <Input
          value={entry.client_name}
          onChange={(event) => change({ client_name: event.target.value })}
          disabled={isLocked || own !== undefined}
          autoComplete="off"
        />
      </Field>
      <SimilarClients clients={similar} onChoose={choose} />
      <Field label="Manzil">
        <Input value={entry.address} onChange={(event) => change({ address: event.target.value })} autoComplete="off" />
      </Field>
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
          onChange={([photo]) => change({ photo: photo instanceof Blob ? photo : undefined })}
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
