import { Inbox, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'

type EmptyStateProps = {
  title: string
  /** What belongs here, or what to do to see something. */
  text?: ReactNode
  icon?: LucideIcon
  /** The button that adds the first entry. */
  action?: ReactNode
}

export function EmptyState({ title, text, icon: Icon = Inbox, action }: EmptyStateProps) {
  return (
    <div className="grid justify-items-center px-5 py-8 text-center">
      <span className="mb-3 grid size-13 place-items-center rounded-2xl bg-sunken text-ink-3">
        <Icon aria-hidden />
      </span>
      <p className="font-semibold">{title}</p>
      {text && <p className="mt-1 max-w-xs text-sm text-ink-3">{text}</p>}
      {action && <div className="mt-4">{action}</div>}
    </div>
  )
}
