import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { parseYmd } from '#/core/days'
import { hapticTap } from '#/core/haptics'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { useToday } from '#/core/useToday'
import { Card } from './Card'
import { classes } from './classes'
import { type DateValue, groupByRecency, type Recency } from './recency'
import { ShowMoreButton } from './ShowMoreButton'
import { useHighlight } from './useHighlight'
import { useRenderLimit } from './useRenderLimit'

type GroupedCollapsibleListProps<Item> = {
  items: readonly Item[]
  getDate: (item: Item) => DateValue
  getAmount: (item: Item) => number
  /** Each row carries its id as `data-highlight-id`. */
  renderGroup: (items: Item[], group: Recency) => ReactNode
  defaultOpen?: Recency
  emptyText?: string
  currencySuffix?: string
}

/**
 * Rows under "Bugun", "Kecha" and so on, each with its sum. One group is open at a time: at first `defaultOpen`, and whenever
 * the address leads to a row, the group that holds it.
 */
export function GroupedCollapsibleList<Item extends { id: string | number }>({
  items,
  getDate,
  getAmount,
  renderGroup,
  defaultOpen = 'today',
  emptyText = "Ma'lumot topilmadi",
  currencySuffix = "so'm",
}: GroupedCollapsibleListProps<Item>) {
  const [openGroup, setOpenGroup] = useState<Recency | null>(defaultOpen)
  const [followed, setFollowed] = useState<string | null>(null)
  const highlight = useHighlight()
  const groups = groupByRecency(items, getDate, parseYmd(useToday()))
  const target = groups.find((group) => positionOf(highlight, group.items) > 0)
  if (highlight !== followed && (target || !highlight)) {
    setFollowed(highlight)
    if (target) setOpenGroup(target.key)
  }
  if (items.length === 0) return <p className="py-8 text-center text-ink-3">{emptyText}</p>

  return (
    <div className="grid gap-3">
      {groups.map((group) => {
        const isOpen = group.key === openGroup
        const sum = sumMoney(group.items.map(getAmount))
        return (
          <Card key={group.key} className="overflow-clip p-0">
            <button
              type="button"
              aria-expanded={isOpen}
              className="flex min-h-13 w-full flex-wrap items-center gap-x-2 px-4 py-2.5 text-left"
              onClick={() => {
                hapticTap()
                setOpenGroup(isOpen ? null : group.key)
              }}
            >
              <ChevronDown aria-hidden className={classes('size-5 text-ink-3 transition-transform', !isOpen && '-rotate-90')} />
              <span className="font-semibold">{group.label}</span>
              <span className="text-ink-3 text-sm">({group.items.length} ta)</span>
              <span className="amount ml-auto font-semibold">
                {formatUz(sum)} {currencySuffix}
              </span>
            </button>
            {isOpen && <OpenGroup items={group.items} highlight={highlight} render={(visible) => renderGroup(visible, group.key)} />}
          </Card>
        )
      })}
    </div>
  )
}

type OpenGroupProps<Item> = { items: Item[]; highlight: string | null; render: (visible: Item[]) => ReactNode }

function OpenGroup<Item extends { id: string | number }>({ items, highlight, render }: OpenGroupProps<Item>) {
  const { visible, remaining, showMore } = useRenderLimit(items, undefined, items.length, positionOf(highlight, items))
  return (
    <div className="grid gap-3 border-t pb-3 last:pb-0">
      {render(visible)}
      <ShowMoreButton remaining={remaining} onClick={showMore} />
    </div>
  )
}

/** Counted from 1; 0 when it is not among them. */
function positionOf(id: string | null, items: readonly { id: string | number }[]): number {
  return id === null ? 0 : items.findIndex((item) => String(item.id) === id) + 1
}
