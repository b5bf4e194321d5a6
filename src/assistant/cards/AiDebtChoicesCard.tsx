/*
 * Lays out the possible matches of an answer as a list of buttons, from which the reader picks the
 * one that was meant. A tap hands the entity of that item to onSelect; the card keeps no state and
 * does not mark what was chosen. An item without an entity, or a card without onSelect, still
 * shows its text and amount, but the button is disabled and has no chevron.
 */
import { ChevronRight } from 'lucide-react'
import { Badge } from '#/core/ui/Badge'
import type { AnswerData, AnswerEntity } from '../assistantAnswer'
import { formatAiNumber } from './answerRules'
import { AnswerCard } from './cardParts'
import { aiItemEnter } from './enter'
import { AI_ENTITY_KIND_BADGES, ofWord } from './tones'

/** Several of whom the question may have spoken. */
export function AiDebtChoicesCard({ data, onSelect }: { data: AnswerData; onSelect?: (entity: AnswerEntity) => void }) {
  // An item without an entity takes its place and label as key, so two such items of the same name
  // stay apart.
  return (
    <AnswerCard title={data.title}>
      {data.summary && <p className="wrap-anywhere text-ink-2 text-sm">{data.summary}</p>}
      <ul className="grid grid-cols-[minmax(0,1fr)] gap-2">
        {data.items?.map(({ label, note, value, kind, entity }, place) => {
          // An item of unknown or missing kind falls back to the client badge.
          const badge = ofWord(AI_ENTITY_KIND_BADGES, kind, 'client')
          return (
            <li key={entity?.id ?? `${place} ${label}`} {...aiItemEnter(place)}>
              <button
                type="button"
                disabled={!entity || !onSelect}
                onClick={() => entity && onSelect?.(entity)}
                className="flex min-h-16 w-full flex-wrap items-center gap-x-3 rounded-field border px-3 py-2.5 text-left active:bg-sunken disabled:cursor-default"
              >
                <span className="min-w-0 flex-1 basis-32">
                  <Badge tone={badge.tone}>{badge.label}</Badge>
                  <span className="wrap-anywhere mt-1 block font-semibold">{label}</span>
                  {note && <span className="wrap-anywhere block text-ink-3 text-sm">{note}</span>}
                </span>
                <span className="ml-auto flex items-center gap-1">
                  <span className="text-right">
                    <span className="amount block font-bold">{formatAiNumber(value)}</span>
                    <span className="block text-ink-3 text-xs">so'm</span>
                  </span>
                  {entity && onSelect && <ChevronRight aria-hidden className="size-5 shrink-0 text-ink-3" />}
                </span>
              </button>
            </li>
          )
        })}
      </ul>
    </AnswerCard>
  )
}
