import { classes } from './classes'

/** Holds the place of something that is loading; its classes give it the same size. */
export function Skeleton({ className }: { className?: string }) {
  return <span aria-hidden className={classes('block animate-breathe rounded-md bg-sunken', className)} />
}
