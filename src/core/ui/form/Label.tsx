import type { ComponentProps } from 'react'
import { classes } from '#/core/ui/classes'

/** Looks disabled together with the field that it wraps, precedes or follows. */
export function Label({ htmlFor, className, children, ...props }: ComponentProps<'label'>) {
  return (
    <label {...props} htmlFor={htmlFor} className={classes('label', className)}>
      {children}
    </label>
  )
}
