/*
 * Holds the pieces that the answer cards are put together from. They keep no state of their own:
 * the page shown by Pager belongs to the card, which learns of a tap through onChange. TotalBox,
 * StatTiles, Summary and Pager return null when there is nothing to show, so a card can place them
 * without asking first. The moving parts are left to CountUp and TypewriterText.
 */
import { ChevronLeft, ChevronRight, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import type { AnswerData, AnswerStat } from '../assistantAnswer'
import { CountUp } from './CountUp'
import { aiItemEnter } from './enter'
import { TypewriterText } from './TypewriterText'
import { AI_STAT_TONES, type AiTone, ofWord } from './tones'

/** The white card of an answer with its heading. */
export function AnswerCard({
  title,
  icon: Icon,
  end,
  children,
}: {
  title: string
  icon?: LucideIcon
  /**
   * Stands at the right of the heading, since the title takes up the free width.
   */
  end?: ReactNode
  children: ReactNode
}) {
  return (
    <section className="card grid grid-cols-[minmax(0,1fr)] gap-3 p-3.5">
      <h3 className="flex items-center gap-2 font-semibold">
        {Icon && <Icon aria-hidden className="size-5 shrink-0 text-primary" />}
        <span className="wrap-anywhere min-w-0 flex-1">{title}</span>
        {end}
      </h3>
      {children}
    </section>
  )
}

type TotalBoxProps = { total: AnswerData['total']; tone: AiTone; icon: LucideIcon; note?: string }

/** The figure that the card is about. */
export function TotalBox({ total, tone, icon: Icon, note }: TotalBoxProps) {
  // Just a missing total hides the box; a total whose value is 0 is shown.
  if (!total) return null
  return (
    <div {...aiItemEnter(0)} className={classes('flex items-center gap-3 rounded-field border px-3.5 py-3', AI_STAT_TONES[tone])}>
      <Icon aria-hidden className="size-6 shrink-0" />
      <div className="min-w-0 flex-1">
        <p className="wrap-anywhere text-sm">{total.label}</p>
        <CountUp value={total.value} currency={total.currency} />
        {note && <p className="text-xs">{note}</p>}
      </div>
    </div>
  )
}

/**
 * The caller draws the figure through children, as the cards format it differently: AiListCard
 * puts a plus before some differences, AiDebtDetailCard does not.
 */
type StatTilesProps = { stats?: readonly AnswerStat[]; perRow: 2 | 3; children: (stat: AnswerStat) => ReactNode }

/** Fewer to a row where large letters would break their words. */
export function StatTiles({ stats = [], perRow, children }: StatTilesProps) {
  if (stats.length === 0) return null
  // For three to a row a tile is at least 30% wide, so a fourth never fits; 9ch grows with the
  // letters and lowers the number. The label is the key and must not repeat within a card. It
  // comes first in the markup, but the reversed column puts the figure above it.
  return (
    <dl className={classes('grid gap-2', perRow === 3 ? 'grid-cols-[repeat(auto-fill,minmax(max(30%,9ch),1fr))]' : 'grid-cols-2')}>
      {stats.map((stat, place) => (
        <div
          key={stat.label}
          {...aiItemEnter(place)}
          className={classes(
            'flex min-w-0 flex-col-reverse justify-end rounded-field border px-2 py-2',
            ofWord(AI_STAT_TONES, stat.tone, 'primary'),
          )}
        >
          <dt className="wrap-anywhere text-xs">{stat.label}</dt>
          <dd>{children(stat)}</dd>
        </div>
      ))}
    </dl>
  )
}

type NameAndAmountProps = { label: string; note?: string; children: ReactNode }

/** A long name takes the whole line, and the amount the next one. */
export function NameAndAmount({ label, note, children }: NameAndAmountProps) {
  // Built of spans alone because ListLine puts it inside a button, where block elements such as
  // div are not allowed.
  return (
    <span className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-2.5">
      <span className="min-w-0 grow">
        <span className="wrap-anywhere block font-medium">{label}</span>
        {note && <span className="wrap-anywhere block text-ink-3 text-sm">{note}</span>}
      </span>
      <span className="ml-auto text-right">{children}</span>
    </span>
  )
}

export function Summary({ text, delay }: { text?: string; delay: number }) {
  if (!text) return null
  return (
    <p className="wrap-anywhere text-ink-2 text-sm">
      <TypewriterText text={text} delay={delay} />
    </p>
  )
}

/** Numbered from 0 for the code, from 1 on the screen. */
export function Pager({ page, pages, onChange }: { page: number; pages: number; onChange: (page: number) => void }) {
  // Expects the page that pageOf returned, not the wanted one, which may lie beyond the end. The
  // buttons stop at both ends, so onChange gets 0 to pages - 1; page 0 of 3 reads "1 / 3".
  if (pages < 2) return null
  return (
    <div className="flex items-center justify-center gap-3">
      <Button variant="quiet" size="icon" aria-label="Oldingi sahifa" disabled={page === 0} onClick={() => onChange(page - 1)}>
        <ChevronLeft aria-hidden />
      </Button>
      <span className="min-w-14 text-center text-sm">
        {page + 1} / {pages}
      </span>
      <Button variant="quiet" size="icon" aria-label="Keyingi sahifa" disabled={page === pages - 1} onClick={() => onChange(page + 1)}>
        <ChevronRight aria-hidden />
      </Button>
    </div>
  )
}
