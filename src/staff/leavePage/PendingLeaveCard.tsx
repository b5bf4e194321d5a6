import { Check, X } from 'lucide-react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Textarea } from '#/core/ui/form/Textarea'
import { toast } from '#/core/ui/toast'
import { decideLeaveRequest, type LeaveDecision } from '../decideLeaveRequest'
import { showLeaveResult } from '../showLeaveResult'
import { LeaveStatusBadge } from './LeaveStatusBadge'
import type { LeaveRequest } from './leaveRequests'
import { PendingLeaveCountdown } from './PendingLeaveCountdown'

const SHORTEST_REASON = 3

type PendingLeaveCardProps = {
  leave: LeaveRequest
  /** The director's. */
  note: string
  onNoteChange: (note: string) => void
  /** The request has not just moved under the finger. */
  isSettled: boolean
  onDecided: () => void
}

export function PendingLeaveCard(props: PendingLeaveCardProps) {
  const { leave } = props
  const { profile } = useAuth()
  return (
    <div className="grid grid-cols-1 gap-1">
      <div className="flex items-start justify-between gap-2">
        <h2 className="min-w-0 wrap-anywhere">{leave.profiles?.ism || '—'}</h2>
        <LeaveStatusBadge status={leave.status} />
      </div>
      <div className="flex flex-wrap items-center justify-between gap-x-3">
        <span>
          {leave.boshlanish_sana} → {leave.tugash_sana}
        </span>
        <PendingLeaveCountdown createdAt={leave.created_at} />
      </div>
      {leave.sabab && <p className="text-ink-2 text-sm wrap-anywhere">"{leave.sabab}"</p>}
      {isDirector(profile?.role) ? (
        <Decision {...props} />
      ) : (
        <p className="text-ink-3 text-sm italic">
          Faqat Direktor qaror qabul qiladi. Menejer ta'til so'rovini tasdiqlash yoki rad etish huquqiga ega emas.
        </p>
      )}
    </div>
  )
}

function Decision({ leave, note, onNoteChange, isSettled, onDecided }: PendingLeaveCardProps) {
  const { user, profile } = useAuth()
  const { save, isSaving } = useSaveOnce(decideLeaveRequest)

  async function decide(status: LeaveDecision) {
    if (!user || !isDirector(profile?.role)) {
      return toast({ title: "Ruxsat yo'q", description: 'Faqat Direktor qaror qabul qiladi', destructive: true })
    }
    if (status === 'bekor' && note.trim().length < SHORTEST_REASON) {
      return toast({ title: 'Izoh talab qilinadi', description: 'Rad etish uchun qisqa sabab yozing', destructive: true })
    }
    const result = await save({ id: leave.id, status, note, directorId: user.id })
    if (!result) return
    showLeaveResult(result)
    onDecided() // also after a failure: its ten minutes may have ended
  }

  return (
    <div className="mt-2 grid grid-cols-1 gap-2">
      <Textarea
        aria-label="Direktor izohi"
        rows={2}
        placeholder="Direktor izohi (rad etish uchun majburiy)"
        value={note}
        disabled={isSaving}
        onChange={(event) => onNoteChange(event.target.value)}
      />
      <div className={classes('grid grid-cols-2 gap-2', !isSettled && 'resting')}>
        <Button variant="outline" size="small" busy={isSaving} className="text-success" onClick={() => void decide('tasdiqlangan')}>
          <Check aria-hidden /> Tasdiqlash
        </Button>
        <Button variant="outline" size="small" busy={isSaving} className="text-destructive" onClick={() => void decide('bekor')}>
          <X aria-hidden /> Rad etish
        </Button>
      </div>
    </div>
  )
}
