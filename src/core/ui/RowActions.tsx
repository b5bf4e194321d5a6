import type { ReactNode } from 'react'
import { Button } from './Button'
import { classes } from './classes'
import type { RowAction } from './recordColumns'
import { textOf } from './textOf'

type RowActionsProps = {
  actions: readonly RowAction[]
  /** The name of the row, where there are several: screen readers tell whose button it is. */
  of?: ReactNode
  className?: string
}

/** They lie above the row, which may be a button itself. */
export function RowActions({ actions, of, className }: RowActionsProps) {
  if (actions.length === 0) return null
  return (
    <div className={classes('relative z-10 flex shrink-0 flex-wrap', className)}>
      {actions.map(({ label, icon: Icon, destructive, agreeing, ...button }) => (
        <Button
          key={label}
          {...button}
          variant={Icon ? 'link' : 'outline'}
          size={Icon ? 'icon' : 'small'}
          aria-label={of ? `${label}: ${textOf(of)}` : Icon && label}
          className={classes(
            !Icon && 'max-md:flex-1',
            destructive ? 'text-destructive' : agreeing ? 'mr-3 text-success' : Icon && 'text-ink-3',
          )}
        >
          {Icon ? <Icon aria-hidden /> : label}
        </Button>
      ))}
    </div>
  )
}
