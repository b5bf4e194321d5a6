import { type ReactNode, useState } from 'react'
import { classes } from './classes'

/** News in the middle of a page pushes the rest down slowly enough to be followed. What is there from the start simply stands there. */
export function Unfolding({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const [isNews] = useState(!isShown)
  if (!isShown) return null
  return (
    <div className={classes('grid min-w-0 grid-cols-1', isNews && 'animate-unfold')}>
      <div className={classes('min-h-0 min-w-0', isNews && 'overflow-clip')}>{children}</div>
    </div>
  )
}
