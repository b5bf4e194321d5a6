import type { ReactNode } from 'react'
import { classes } from '#/core/ui/classes'

const ACCENTS = {
  sales: 'border-primary',
  expenses: 'border-gold',
  finance: 'border-teal',
  inventory: 'border-gold-ink',
  employees: 'border-violet',
  attendance: 'border-violet',
  branches: 'border-primary',
  reports: 'border-ink-3',
}

type SectionHeaderProps = {
  title: string
  description?: string
  action?: ReactNode
  /** The area that it belongs to gives it its colour. */
  module: keyof typeof ACCENTS
  className?: string
}

export function SectionHeader({ title, description, action, module, className }: SectionHeaderProps) {
  return (
    <header className={classes('mt-2 flex items-center gap-3 border-l-3 pl-3', ACCENTS[module], className)}>
      <div className="min-w-0 flex-1">
        <h2 className="text-lg">{title}</h2>
        {description && <p className="text-ink-3 text-sm">{description}</p>}
      </div>
      {action}
    </header>
  )
}
