/*
 * Shows a list with its total, figures, search, order and pages. On each render the items go
 * through findRows and then pageOf, so the state holds just what the reader chose: the search, the
 * order, the page and the opened row. ListLine draws a row and reports taps upwards; ShareBar
 * draws its bar and also serves AiMetricCard.
 */
import { ArrowDownWideNarrow, HandCoins, ListOrdered } from 'lucide-react'
import { useContext, useState } from 'react'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { SearchField } from '#/core/ui/SearchField'
import { useIsMobile } from '#/core/viewport'
import type { AnswerData, AnswerItem } from '../assistantAnswer'
import { baseOfShares, findRows, formatAiNumber, formatStat, type ListOrder, pageOf, percentOf } from './answerRules'
import { AnswerCard, NameAndAmount, Pager, StatTiles, Summary, TotalBox } from './cardParts'
import { aiItemEnter } from './enter'
import { AiSignalContext } from './signalContext'

/** So many rows are found without help. */
const FEW_ROWS = 5
const SUMMARY_DELAY_MS = 600

export function AiListCard({ data, debt }: { data: AnswerData; debt: boolean }) {
  // The number of entries stands in the total box just when there are items but no stats.
  const { items = [], stats = [], total } = data
  const [search, setSearch] = useState('')
  const [order, setOrder] = useState<ListOrder>('value')
  const [wantedPage, setWantedPage] = useState(0)
  // Holds the item itself, not its place. findRows passes on the same objects, so a row stays open
  // through searching, ordering and paging. Opening another one closes it.
  const [opened, setOpened] = useState<AnswerItem>()
  const signal = useContext(AiSignalContext)
  // Taken from the whole answer and not from the rows found, so a search leaves the percentages as
  // they are: 1500 of a total of 2000 stays 75%.
  const base = baseOfShares(data)
  // The page may be lower than the wanted one, as pageOf stops at the last. With 23 rows, page 2
  // has 20 before it, and its first row gets position 21.
  const { rows, before, page, pages } = pageOf(findRows(items, search, order), wantedPage)

  function toggle(item: AnswerItem) {
    // Opening counts as a positive signal, closing sends nothing.
    if (item !== opened) signal('positive', { action: 'expand', label: item.label })
    setOpened(item === opened ? undefined : item)
  }

  // The key is the place in the unsorted items, so a row keeps its identity when the order
  // changes.
  return (
    <AnswerCard title={data.title}>
      <TotalBox
        total={total}
        tone={debt ? 'danger' : 'primary'}
        icon={debt ? HandCoins : ListOrdered}
        note={items.length > 0 && stats.length === 0 ? `${items.length} ta yozuv` : undefined}
      />
      <StatTiles stats={stats} perRow={2}>
        {(stat) => <Figure value={formatStat(stat)} />}
      </StatTiles>
      {items.length > FEW_ROWS && (
        <div className="flex gap-2">
          <SearchField
            value={search}
            placeholder="Qidirish..."
            onChange={(text) => {
              setSearch(text)
              // A new search starts from the first page again; a change of order leaves the page
              // alone.
              setWantedPage(0)
            }}
            className="min-w-0 flex-1"
          />
          <Button variant="outline" className="px-3 text-sm" onClick={() => setOrder(order === 'value' ? 'label' : 'value')}>
            <ArrowDownWideNarrow aria-hidden />
            {order === 'value' ? 'Summa' : 'Nom'}
          </Button>
        </div>
      )}
      {rows.length === 0 && <p className="py-4 text-center text-ink-3">Hech narsa topilmadi</p>}
      <ol className="divide-y">
        {rows.map((item, place) => (
          <li key={items.indexOf(item)} {...aiItemEnter(place)}>
            <ListLine
              item={item}
              position={before + place + 1}
              share={Math.min(100, percentOf(item.value, base))}
              currency={total?.currency}
              debt={debt}
              isOpen={item === opened}
              onTap={() => toggle(item)}
            />
          </li>
        ))}
      </ol>
      <Pager page={page} pages={pages} onChange={setWantedPage} />
      <Summary text={data.summary} delay={SUMMARY_DELAY_MS} />
    </AnswerCard>
  )
}

type ListLineProps = {
  item: AnswerItem
  position: number
  /**
   * A whole percentage, at most 100 even where an item is larger than the total.
   */
  share: number
  currency?: string
  debt: boolean
  isOpen: boolean
  onTap: () => void
}

/**
 * A closed row cuts its note to one line; an open one shows it in full below the bar, with the
 * currency.
 */
function ListLine({ item: { label, value, note }, position, share, currency = '', debt, isOpen, onTap }: ListLineProps) {
  const isMobile = useIsMobile()
  return (
    <button type="button" aria-expanded={isOpen} onClick={onTap} className="block min-h-12 w-full py-2.5 text-left">
      <span className="flex items-baseline gap-2.5">
        <span className="min-w-5 text-ink-3 text-sm">{position}</span>
        <NameAndAmount label={label}>
          <span className="amount font-bold">{formatAiNumber(value)}</span>
          {isMobile ? (
            <span className="amount text-ink-3 text-sm"> · {share}%</span>
          ) : (
            <span className="block text-ink-3 text-sm">{share}%</span>
          )}
        </NameAndAmount>
      </span>
      {note && !isOpen && <span className="block truncate text-ink-3 text-sm">{note}</span>}
      <ShareBar share={share} color={debt ? 'bg-destructive' : 'bg-primary'} />
      {isOpen && (
        <span className="mt-2 block animate-fade-in text-ink-2 text-sm">
          <span className="amount block">
            Qiymat: {formatAiNumber(value)} {currency}
          </span>
          <span className="block">Umumiy ulush: {share}%</span>
          {note && <span className="wrap-anywhere block">{note}</span>}
        </span>
      )}
    </button>
  )
}

/** Says the same as the percentage beside it. */
export function ShareBar({ share, color }: { share: number; color: string }) {
  // The width is held between 0 and 100 here too, because AiMetricCard passes its percentages
  // uncapped: 130 fills the bar, -20 leaves it empty.
  return (
    <span aria-hidden className="mt-1.5 block h-1.5 overflow-hidden rounded-full bg-ink/10">
      <span data-grows className={classes('block h-full rounded-full', color)} style={{ width: `${Math.min(100, Math.max(0, share))}%` }} />
    </span>
  )
}
