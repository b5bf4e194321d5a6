import { Clock } from 'lucide-react'
import { useEffect, useState } from 'react'
import { classes } from '#/core/ui/classes'
import { secondsToDecide } from '../decideLeaveRequest'

const HURRY_SECONDS = 120

/** How long the director has. Its end alone changes nothing: the backend has the last word. */
export function PendingLeaveCountdown({ createdAt }: { createdAt: string }) {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  const seconds = secondsToDecide(createdAt, now)
  const isUrgent = seconds < HURRY_SECONDS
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
      {seconds > 0 ? `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}` : 'Vaqt tugadi'}
    </span>
  )
}
