import type { LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import type { Tone } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'

/** What is scrolled to stands 80 px below the top, clear of the header bar. */
export const SECTION_ANCHOR = '-scroll-mt-6'

type SectionTitleProps = { icon: LucideIcon; tone: Tone; id?: string; children: ReactNode }

export function SectionTitle({ icon: Icon, tone, id, children }: SectionTitleProps) {
  return (
    <h2 id={id} className={classes('flex items-center gap-2.5 pt-2 text-lg', id && SECTION_ANCHOR)}>
      <span aria-hidden className={classes('grid size-8 shrink-0 place-items-center rounded-lg', `tone-${tone}`)}>
        <Icon className="size-4.5" />
      </span>
      {children}
    </h2>
  )
}

/** Brings the section below the header bar. */
export function scrollToSection(id: string): void {
  const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches
  document.getElementById(id)?.scrollIntoView({ behavior: isCalm ? 'auto' : 'smooth', block: 'start' })
}
