/*
 * A `div` with the class `card` beside the caller's own.
 */
import type { ComponentProps } from 'react'
import { classes } from './classes'

export function Card({ className, ...props }: ComponentProps<'div'>) {
  return <div {...props} className={classes('card', className)} />
}
