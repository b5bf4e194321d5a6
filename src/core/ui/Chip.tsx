import type { ComponentProps } from 'react'
import { classes } from './classes'

/** One of several choices in a row, or what opens more of them. */
export function Chip({ chosen = false, className, children, ...props }: ComponentProps<'button'> & { chosen?: boolean }) {
  return (
    <button {...props} type="button" aria-pressed={chosen} className={classes('chip', className)}>
      <span>{children}</span>
    </button>
  )
}
