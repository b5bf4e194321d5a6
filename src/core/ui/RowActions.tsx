import { Button } from './Button'
import { classes } from './classes'
import type { RowAction } from './recordColumns'

/** They lie above the row, which may be a button itself. */
export function RowActions({ actions, className }: { actions: readonly RowAction[]; className?: string }) {
  if (actions.length === 0) return null
  return (
    <div className={classes('relative z-10 flex shrink-0 flex-wrap', className)}>
      {actions.map(({ label, icon: Icon, destructive, agreeing, ...button }) => (
        <Button
          key={label}
          {...button}
          variant={Icon ? 'link' : 'outline'}
          size={Icon ? 'icon' : 'small'}
          aria-label={Icon ? label : undefined}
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
