import { classes } from './classes'
import pattern from './star-pattern.svg'

/** Barely visible tiles for a dark blue surface, which must be `relative`; what stands on them too. */
export function StarPattern({ className }: { className?: string }) {
  return <div aria-hidden className={classes('absolute inset-0', className)} style={{ backgroundImage: `url("${pattern}")` }} />
}
