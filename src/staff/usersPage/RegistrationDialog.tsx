import { Check, X } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import type { Registration } from './registrations'

type RegistrationDialogProps = {
  person: Registration
  open: boolean
  onOpenChange: (open: boolean) => void
  busy: boolean
  onApprove: () => void
  onRefuse: () => void
}

/** All that somebody wrote when he registered. */
export function RegistrationDialog({ person, open, onOpenChange, busy, onApprove, onRefuse }: RegistrationDialogProps) {
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>To'liq ma'lumot</DialogTitle>
        </DialogHeader>
        <EmployeeAvatar name={person.ism} avatarUrl={person.avatar_url} size="xl" className="mx-auto" />
        <Details person={person} />
        {person.status === 'pending' && (
          <DialogFooter>
            <Button variant="outline" className="text-destructive" disabled={busy} onClick={onRefuse}>
              <X aria-hidden />
              Rad etish
            </Button>
            <Button busy={busy} onClick={onApprove}>
              <Check aria-hidden />
              Tasdiqlash
            </Button>
          </DialogFooter>
        )}
      </DialogContent>
    </Dialog>
  )
}

function Details({ person }: { person: Registration }) {
  const name = [person.first_name, person.last_name].filter(Boolean).join(' ').trim()
  return (
    <dl className="grid gap-2">
      <RegistrationDetailRow label="Ism" value={name || person.ism} />
      <RegistrationDetailRow label="Lavozim" value={person.role} />
      <RegistrationDetailRow label="Filial" value={person.branches?.nom} />
      <RegistrationDetailRow label="Ish vaqti" value={`${person.work_start_time.slice(0, 5)} — ${person.work_end_time.slice(0, 5)}`} />
      <RegistrationDetailRow label="Telefon" value={person.telefon} />
      <RegistrationDetailRow label="Tug'ilgan" value={person.birth_date} />
      <RegistrationDetailRow label="Maqsad" value={person.goal} multiline />
      <RegistrationDetailRow label="Yuborilgan" value={formatDateTime(person.submitted_at)} />
      {person.status === 'rejected' && person.rejection_reason && (
        <RegistrationDetailRow label="Rad sababi" value={person.rejection_reason} multiline />
      )}
    </dl>
  )
}

function RegistrationDetailRow({ label, value, multiline }: { label: string; value: string | null | undefined; multiline?: boolean }) {
  return (
    <div className="flex gap-3">
      <dt className="min-w-24 shrink-0 text-ink-3">{label}:</dt>
      <dd className={classes('min-w-0 flex-1 font-medium wrap-anywhere', multiline && 'whitespace-pre-wrap')}>{value || '—'}</dd>
    </div>
  )
}
