import { useState } from 'react'
import { daysBetween } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { useLastShown } from '#/core/ui/useLastShown'
import { ALREADY_DECIDED } from '#/staff/decideEmployeeRequest'
import { decideLeaveRequest, type LeaveDecision } from '#/staff/decideLeaveRequest'
import { showLeaveResult } from '#/staff/showLeaveResult'
import { LeaveCountdown } from './LeaveCountdown'
import type { IncomingLeave } from './useIncomingLeave'

type LeaveDecisionPopupProps = {
  /** Nothing is shown without one. */
  request: IncomingLeave | undefined
  /** Another request may have taken the place of the one that is closed. */
  onClose: (id: string) => void
  currentUserId: string
}

/** Days off that somebody has just asked for: the director decides before the ten minutes end. */
export function LeaveDecisionPopup({ request, onClose, currentUserId }: LeaveDecisionPopupProps) {
  const shown = useLastShown(request)
  const { save, isSaving } = useSaveOnce(decideLeaveRequest)
  const [pressed, setPressed] = useState<LeaveDecision>()
  const isSettled = useIsSettled(request && [request])

  async function decide(id: string, status: LeaveDecision) {
    setPressed(status)
    const result = await save({ id, status, directorId: currentUserId })
    if (!result) return
    showLeaveResult(result)
    if (result.ok || result.error === ALREADY_DECIDED) onClose(id)
  }

  return (
    <Dialog open={request !== undefined} onOpenChange={() => request && onClose(request.id)}>
      {shown && (
        <DialogContent>
          <DialogHeader>
            <DialogTitle>Dam olish so'rovi</DialogTitle>
          </DialogHeader>
          <LeaveCountdown createdAt={shown.created_at} />
          <LeaveFacts leave={shown} />
          <DialogFooter>
            <div className={classes('grid w-full gap-2.5 sm:grid-cols-2', !isSettled && 'resting')}>
              <Button
                busy={isSaving && pressed === 'tasdiqlangan'}
                disabled={isSaving}
                onClick={() => void decide(shown.id, 'tasdiqlangan')}
              >
                Tasdiqlash ✅
              </Button>
              <Button
                variant="outline"
                className="text-destructive"
                busy={isSaving && pressed === 'bekor'}
                disabled={isSaving}
                onClick={() => void decide(shown.id, 'bekor')}
              >
                Rad etish ❌
              </Button>
            </div>
          </DialogFooter>
        </DialogContent>
      )}
    </Dialog>
  )
}

function LeaveFacts({ leave: { profiles, boshlanish_sana, tugash_sana, sabab } }: { leave: IncomingLeave }) {
  return (
    <dl className="grid gap-3 wrap-anywhere [&_dt]:text-ink-3 [&_dt]:text-sm">
      <div>
        <dt>Xodim</dt>
        <dd className="font-semibold text-lg">{profiles?.ism || '—'}</dd>
      </div>
      <div>
        <dt>Sana oralig'i</dt>
        <dd className="flex flex-wrap items-center gap-x-3 gap-y-1 font-semibold">
          {boshlanish_sana} → {tugash_sana}
          <Badge tone="primary">{daysBetween(boshlanish_sana, tugash_sana) + 1} kun</Badge>
        </dd>
      </div>
      {sabab && (
        <div>
          <dt>Sabab</dt>
          <dd>"{sabab}"</dd>
        </div>
      )}
    </dl>
  )
}
