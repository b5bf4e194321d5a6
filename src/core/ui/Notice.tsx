import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Tone } from './Badge'
import { classes } from './classes'

type NoticeProps = { title: ReactNode; children?: ReactNode; tone?: Tone; icon?: LucideIcon; action?: ReactNode; className?: string }

/** Something to know before going on: a rule of the day, saved data without a network, a warning. */
export function Notice({ title, children, tone = 'gold', icon: Icon, action, className }: NoticeProps) {
  return (
    <div role="note" className={classes('card flex items-start gap-3 border-current/20', `tone-${tone}`, className)}>
      {Icon && <Icon aria-hidden className="mt-px size-5 shrink-0" />}
      <div className="min-w-0 flex-1 wrap-anywhere">
        <p className="font-semibold">{title}</p>
        {children && <div className="text-sm">{children}</div>}
        {action && <div className="mt-3">{action}</div>}
      </div>
    </div>
  )
}
