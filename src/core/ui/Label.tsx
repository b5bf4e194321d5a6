import type { ComponentProps } from 'react'
import { classes } from './classes'

/** Looks disabled together with the field that it wraps, precedes or follows. */
export function Label({ className, ...props }: ComponentProps<'label'>) {
  // biome-ignore lint/a11y/noLabelWithoutControl: the caller names the field with htmlFor or wraps it
  return <label {...props} className={classes('label', className)} />
}
