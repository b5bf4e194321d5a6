import type { ReactNode } from 'react'
import { classes } from './classes'

/** Each has its ink and soft fill in the class `tone-…`. */
export type Tone = 'neutral' | 'primary' | 'success' | 'warning' | 'destructive' | 'gold' | 'violet'

export function Badge({ tone = 'neutral', className, children }: { tone?: Tone; className?: string; children: ReactNode }) {
  return <span className={classes('badge', `tone-${tone}`, className)}>{children}</span>
}
