import { classes } from '#/core/ui/classes'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { SECONDS_TO_DECIDE } from '#/staff/decideLeaveRequest'
import { useTimeToDecide } from '#/staff/useTimeToDecide'

/** Its end alone changes nothing: the backend has the last word. */
export function LeaveCountdown({ createdAt }: { createdAt: string }) {
  const { seconds, isUrgent, text } = useTimeToDecide(createdAt)
  const ink = seconds === 0 ? 'text-ink-3' : isUrgent ? 'text-destructive animate-pulse' : 'text-primary'
  return (
    <div className={classes('rounded-field bg-sunken px-3.5 py-3', ink)}>
      <p role="timer" className="mb-2 flex items-baseline justify-between gap-3 font-semibold">
        Qolgan vaqt <span className="text-xl">{text}</span>
      </p>
      <ProgressBar percent={(seconds / SECONDS_TO_DECIDE) * 100} color={isUrgent ? 'destructive' : 'primary'} />
    </div>
  )
}
