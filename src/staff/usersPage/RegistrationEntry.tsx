import { Check, Eye, X } from 'lucide-react'
import { useState } from 'react'
import { formatUzPhone } from '#/core/phone'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { ROLE_LABELS } from '#/core/session/roles'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { RowActions } from '#/core/ui/RowActions'
import type { RowAction } from '#/core/ui/recordColumns'
import { notify, showError } from '#/core/ui/toast'
import { OptionalReasonDialog } from '../OptionalReasonDialog'
import { RegistrationDialog } from './RegistrationDialog'
import { decideRegistration, type Registration } from './registrations'

type RegistrationEntryProps = {
  person: Registration
  /** The entry has not just moved under the finger. */
  isSettled: boolean
  onDecided: () => void
  onApproved: () => void
}

export function RegistrationEntry({ person, isSettled, onDecided, onApproved }: RegistrationEntryProps) {
  const [isShown, setIsShown] = useState(false)
  const [isRefusing, setIsRefusing] = useState(false)
  const { save, isSaving } = useSaveOnce(decideRegistration)
  const isPending = person.status === 'pending'

  /** A refusal has a reason, if only an empty one. */
  async function decide(reason?: string) {
    const result = await save({ userId: person.user_id ?? '', reason })
    if (!result) return
    onDecided() // also after a failure: another director may have been faster
    if (!result.ok) return showError(result.error)
    setIsShown(false)
    setIsRefusing(false)
    if (reason !== undefined) return notify.info('Rad etildi', { description: person.ism })
    notify.success('Tasdiqlandi ✅', { description: `${person.ism} faollashtirildi` })
    onApproved()
  }

  const actions: RowAction[] = [{ label: "Ko'rish", icon: Eye, onClick: () => setIsShown(true) }]
  if (isPending) {
    actions.push(
      { label: 'Tasdiqlash', icon: Check, agreeing: true, busy: isSaving, onClick: () => void decide() },
      { label: 'Rad etish', icon: X, destructive: true, disabled: isSaving, onClick: () => setIsRefusing(true) },
    )
  }
  return (
    <div className="@container">
      <div className="flex flex-wrap items-start">
        <p className="badge-row min-w-0 flex-[1_1_5rem]">
          <span className="font-semibold wrap-anywhere">{person.ism}</span>{' '}
          {person.status === 'rejected' && <Badge tone="destructive">rad etilgan</Badge>}
        </p>
        {/* Beside the name, or below everything where the letters are large. */}
        <div className={classes('ml-auto @max-[13rem]:order-1 @max-[13rem]:mt-2', !isSettled && 'resting')}>
          <RowActions of={person.ism} actions={actions} className="-my-2.75 -mr-3" />
        </div>
        <p className="badge-row basis-full text-ink-3 text-sm *:align-top">
          <Badge>{ROLE_LABELS[person.role]}</Badge> {person.branches?.nom ?? '—'} ·{' '}
          <span className="whitespace-nowrap">{formatUzPhone(person.telefon) || person.telefon || "telefon yo'q"}</span>
        </p>
      </div>
      <RegistrationDialog
        person={person}
        open={isShown}
        onOpenChange={setIsShown}
        busy={isSaving}
        onApprove={() => void decide()}
        onRefuse={() => setIsRefusing(true)}
      />
      <OptionalReasonDialog
        open={isRefusing}
        onOpenChange={setIsRefusing}
        title="Rad etish"
        label="Sabab"
        placeholder="Sabab (ixtiyoriy)..."
        confirmLabel="Rad etish"
        destructive
        busy={isSaving}
        onConfirm={(reason) => void decide(reason)}
      >
        {person.ism} ning ro'yxatdan o'tishini rad etmoqchimisiz?
      </OptionalReasonDialog>
    </div>
  )
}
