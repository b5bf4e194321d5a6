import { LoaderCircle } from 'lucide-react'
import { classes } from './classes'

/** With a label it is announced; without one the text beside it says what is going on. */
export function Spinner({ label, className }: { label?: string; className?: string }) {
  const icon = <LoaderCircle aria-hidden className={classes('size-5 animate-spin', className)} />
  if (!label) return icon
  return (
    <span role="status" className="inline-flex items-center gap-2 text-ink-2">
      {icon}
      {label}
    </span>
  )
}
