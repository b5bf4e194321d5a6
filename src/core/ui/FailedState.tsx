import { CloudAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from './Button'
import { classes } from './classes'

type FailedStateProps = {
  title?: string
  /** What happened, in words for the user. */
  text?: ReactNode
  onRetry?: () => void
  busy?: boolean
  /** In the place of a field: one line. */
  isLow?: boolean
  className?: string
}

export function FailedState({ title = "Ma'lumot yuklanmadi", text, onRetry, busy, isLow, className }: FailedStateProps) {
  const retry = onRetry && (
    <Button variant="quiet" size="small" busy={busy} onClick={onRetry} className={isLow ? undefined : 'mt-4'}>
      Qayta urinish
    </Button>
  )
  if (isLow) {
    return (
      <div
        role="alert"
        className={classes('flex min-h-12 flex-wrap items-center justify-between gap-x-3 text-destructive text-sm', className)}
      >
        {title}
        {retry}
      </div>
    )
  }
  return (
    <div role="alert" className={classes('grid justify-items-center px-5 py-8 text-center', className)}>
      <span className="mb-3 grid size-13 place-items-center rounded-2xl bg-destructive-soft text-destructive">
        <CloudAlert aria-hidden />
      </span>
      <p className="font-semibold">{title}</p>
      {text && <p className="mt-1 max-w-xs text-sm text-ink-3">{text}</p>}
      {retry}
    </div>
  )
}
