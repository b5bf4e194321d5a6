/*
 * Shows search hits with a chip for each group and pages below. The chosen group filters the items
 * first, and pageOf then cuts the page out of what is left. HighlightFirstMatch marks the searched
 * term in the labels.
 */
import { Search } from 'lucide-react'
import { useState } from 'react'
import { Chip } from '#/core/ui/Chip'
import type { AnswerData } from '../assistantAnswer'
import { formatAiNumber, pageOf, splitAtTerm } from './answerRules'
import { AnswerCard, Pager } from './cardParts'
import { aiCardEnter } from './enter'

export function AiSearchResultsCard({ data }: { data: AnswerData }) {
  const { items = [], stats = [], total, summary, term } = data
  // Undefined stands for all groups, which is what choose() without an argument sets.
  const [group, setGroup] = useState<string>()
  const [wantedPage, setWantedPage] = useState(0)
  // The chips carry the labels of the stats, so a label must equal the source of its items to the
  // letter, or its group comes out empty.
  const found = group === undefined ? items : items.filter(({ source }) => source === group)
  const { rows, page, pages } = pageOf(found, wantedPage)
  const choose = (next?: string) => {
    setGroup(next)
    // Another group has its own number of pages, so it is shown from the first.
    setWantedPage(0)
  }

  // The list's key holds group and page: when either changes, React builds the list anew and the
  // rows enter again. A hit with a value of 0 shows no amount.
  return (
    <AnswerCard title={data.title} icon={Search} end={<span className="amount text-ink-3">{formatAiNumber(total?.value ?? 0)} ta</span>}>
      {summary && <p className="wrap-anywhere text-ink-2 text-sm">{summary}</p>}
      <div className="flex flex-wrap gap-2">
        <Chip chosen={group === undefined} onClick={() => choose()}>
          Hammasi {items.length}
        </Chip>
        {stats.map(({ label, value }) => (
          <Chip key={label} chosen={group === label} onClick={() => choose(label)}>
            {label} {formatAiNumber(value)}
          </Chip>
        ))}
      </div>
      <ul className="grid grid-cols-[minmax(0,1fr)] divide-y" key={`${group} ${page}`}>
        {rows.map(({ label, note, value }, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: hits have no id and keep no state
          <li key={place} {...aiCardEnter(place)} className="py-2.5 first:pt-0 last:pb-0">
            <p className="wrap-anywhere font-medium">
              <HighlightFirstMatch text={label} term={term} />
            </p>
            <p className="flex items-baseline justify-between gap-3 text-ink-3 text-sm">
              <span className="truncate">{note}</span>
              {value !== 0 && <span className="amount font-semibold text-ink">{formatAiNumber(value)} so'm</span>}
            </p>
          </li>
        ))}
      </ul>
      <Pager page={page} pages={pages} onChange={setWantedPage} />
    </AnswerCard>
  )
}

function HighlightFirstMatch({ text, term }: { text: string; term?: string }) {
  // Without a term or a hit, match is empty and the whole text stands in before, so no mark is
  // drawn.
  const [before, match, after] = splitAtTerm(text, term)
  return (
    <>
      {before}
      {match && <mark className="rounded-sm bg-gold-soft text-gold-ink">{match}</mark>}
      {after}
    </>
  )
}
