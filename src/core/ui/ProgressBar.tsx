import type { ReactNode } from 'react'
import type { Tone } from './Badge'
import { classes } from './classes'

type ProgressBarProps = {
  /** What is beyond 0 and 100 counts as the end of the bar. */
  percent: number
  /** The words below the bar: "55% to'langan". Left out when they stand elsewhere. */
  label?: string
  /** Below the bar at the right: "Jami: 12,4 mln". */
  end?: ReactNode
  color?: Extract<Tone, 'primary' | 'success' | 'warning' | 'destructive'>
  className?: string
}

const COLORS = { primary: 'bg-primary', success: 'bg-success', warning: 'bg-warning', destructive: 'bg-destructive' }

export function ProgressBar({ percent, label, end, color = 'primary', className }: ProgressBarProps) {
  const filled = Math.min(100, Math.max(0, percent || 0))
  return (
    <span className={classes('block', className)}>
      <span
        role="progressbar"
        aria-label={label ?? 'Bajarildi'}
        aria-valuenow={Math.round(filled)}
        className="block h-1.5 overflow-hidden rounded-full bg-ink/10"
      >
        <span className={classes('block h-full rounded-full transition-[width]', COLORS[color])} style={{ width: `${filled}%` }} />
      </span>
      {(label || end) && (
        <span className="mt-1 flex flex-wrap justify-between gap-x-3 text-ink-3 text-xs">
          <span>{label}</span>
          <span>{end}</span>
        </span>
      )}
    </span>
  )
}
