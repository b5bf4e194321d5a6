/*
 * Shows one debt from the top down: the total, the figures three to a row, the entries under their
 * heading and last the typed summary. It keeps no state, and a part whose data is missing or empty
 * is left out.
 */
import { Landmark } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import type { AnswerData } from '../assistantAnswer'
import { formatAiNumber } from './answerRules'
import { AnswerCard, NameAndAmount, StatTiles, Summary, TotalBox } from './cardParts'
import { aiItemEnter } from './enter'

/**
 * Summary hands this on to TypewriterText, which waits so long before the first letters.
 */
const SUMMARY_DELAY_MS = 300

/** What one person or firm owes or is owed. */
export function AiDebtDetailCard({ data }: { data: AnswerData }) {
  // Missing items become an empty list, which drops the heading with it. Just the status 'late'
  // turns an entry to the warning colour; another status, or none, gets the success colour.
  const { items = [] } = data
  return (
    <AnswerCard title={data.title}>
      <TotalBox total={data.total} tone="danger" icon={Landmark} />
      <StatTiles stats={data.stats} perRow={3}>
        {({ value }) => <Figure value={formatAiNumber(value)} size="row" />}
      </StatTiles>
      {items.length > 0 && (
        <div>
          <h4 className="font-medium text-ink-3 text-sm">Tarix</h4>
          <ul className="divide-y">
            {items.map(({ label, note, value, status }, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: entries have no id and keep no state
              <li key={place} {...aiItemEnter(place)} className="flex items-baseline gap-2.5 py-2">
                <span aria-hidden className={classes('size-2 shrink-0 rounded-full', status === 'late' ? 'bg-warning' : 'bg-success')} />
                <NameAndAmount label={label} note={note}>
                  <span className={classes('amount font-semibold', status === 'late' ? 'text-warning' : 'text-success')}>
                    {formatAiNumber(value)}
                  </span>
                </NameAndAmount>
              </li>
            ))}
          </ul>
        </div>
      )}
      <Summary text={data.summary} delay={SUMMARY_DELAY_MS} />
    </AnswerCard>
  )
}
