import { Clock } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { useTimeToDecide } from '../useTimeToDecide'

/** How long the director has. Its end alone changes nothing: the backend has the last word. */
export function PendingLeaveCountdown({ createdAt }: { createdAt: string }) {
  const { seconds, isUrgent, text } = useTimeToDecide(createdAt)
  return (
    <span
      role="timer"
      className={classes(
        'flex items-center gap-1.5 font-semibold',
        isUrgent ? 'text-destructive' : 'text-primary',
        isUrgent && seconds > 0 && 'animate-pulse',
      )}
    >
      <Clock aria-hidden className="size-4 shrink-0" />
      {text}
    </span>
  )
}
