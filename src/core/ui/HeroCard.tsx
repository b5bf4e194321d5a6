import type { ReactNode } from 'react'
import { classes } from './classes'
import { StarPattern } from './StarPattern'

/** The one dark card of a home screen, with the figure that matters most. */
export function HeroCard({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <section className="relative overflow-hidden rounded-sheet bg-primary-strong text-white [&_:focus-visible]:outline-white">
      <StarPattern />
      <div className={classes('relative p-5', className)}>{children}</div>
    </section>
  )
}
