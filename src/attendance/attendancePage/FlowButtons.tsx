import { LogIn, LogOut } from 'lucide-react'
import { dayAndMonth } from '#/core/days'
import { ActionBar } from '#/core/ui/ActionBar'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Skeleton } from '#/core/ui/Skeleton'
import { Spinner } from '#/core/ui/Spinner'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { useClock } from '#/core/useClock'
import { endableSessionOf, isForgotten, type OwnSession, openSessionOf } from '../ownSessions'
import type { useAttendanceFlows } from './useAttendanceFlows'

type FlowButtonsProps = {
  /** Undefined until they are known. */
  sessions: OwnSession[] | undefined
  isOvertime: boolean
  /** "Keldim" cannot be pressed here. */
  isBlocked: boolean
  flows: ReturnType<typeof useAttendanceFlows>
}

/** For each of the words, also in two lines of a large font. */
const ROOM = 'min-h-14'

/** "Keldim" or "Ketdim", always in the same place. Who forgot to go yesterday has both, and whose end was only supposed. */
export function FlowButtons({ sessions, isOvertime, isBlocked, flows }: FlowButtonsProps) {
  const { busyLabel } = flows
  const open = openSessionOf(sessions)
  const now = useClock()
  const canCome = !open || isForgotten(open, now)
  const endable = endableSessionOf(sessions, now)
  // The second tap of a hasty finger must not end the session that the first one has opened. Who only comes here to go home is heard soon.
  const isSettled = useIsSettled([{ id: endable?.id ?? '' }], 500)
  if (!sessions) {
    return (
      <ActionBar>
        <Skeleton className="h-14 rounded-field" />
      </ActionBar>
    )
  }
  return (
    <ActionBar>
      {endable && (
        <Button
          variant="destructive"
          inert={!isSettled}
          disabled={busyLabel !== null}
          onClick={() => void flows.handleCheckOut()}
          className={ROOM}
        >
          {busyLabel && !canCome ? <Spinner /> : <LogOut aria-hidden />}
          {(!canCome && busyLabel) || (open && canCome ? `Ketdim (${dayAndMonth(open.keldim_vaqt)})` : 'Ketdim')}
        </Button>
      )}
      {canCome && (
        <Button
          inert={!isSettled}
          disabled={busyLabel !== null || isBlocked}
          onClick={() => void flows.handleCheckIn()}
          className={classes(ROOM, isOvertime ? 'bg-violet' : 'bg-success')}
        >
          {busyLabel ? <Spinner /> : <LogIn aria-hidden />}
          {busyLabel ?? (isOvertime ? 'Yana keldim (Overtime)' : 'Keldim')}
        </Button>
      )}
    </ActionBar>
  )
}
