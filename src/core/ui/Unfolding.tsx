import type { ReactNode } from 'react'
import { classes } from './classes'
import { useLastShown } from './useLastShown'

/**
 * Makes room for news in 200 ms instead of pushing the page down at once. Stands in a grid with `gap-3`. What is there from the start
 * does not move.
 */
export function Unfolding({ children }: { children: ReactNode }) {
  const isOpen = Boolean(children)
  const last = useLastShown(children)
  return (
    <div
      inert={!isOpen}
      className={classes(
        'grid min-w-0 grid-cols-1 transition-[grid-template-rows,margin] duration-200',
        isOpen ? 'grid-rows-[1fr]' : '-mt-3 grid-rows-[0fr]',
      )}
    >
      <div className="min-h-0 min-w-0 overflow-hidden">{last}</div>
    </div>
  )
}
