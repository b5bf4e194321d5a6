import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { Card } from './Card'
import { classes } from './classes'
import { type DateValue, groupByRecency, type Recency } from './recency'
import { ShowMoreButton } from './ShowMoreButton'
import { useRenderLimit } from './useRenderLimit'

type GroupedCollapsibleListProps<Item> = {
  items: readonly Item[]
  getDate: (item: Item) => DateValue
  getAmount: (item: Item) => number
  renderGroup: (items: Item[], group: Recency) => ReactNode
  defaultOpen?: Recency
  emptyText?: string
  currencySuffix?: string
}

/** Rows under "Bugun", "Kecha" and so on, each with its sum. One group is open at a time. */
export function GroupedCollapsibleList<Item>({
  items,
  getDate,
  getAmount,
  renderGroup,
  defaultOpen = 'today',
  emptyText = "Ma'lumot topilmadi",
  currencySuffix = "so'm",
}: GroupedCollapsibleListProps<Item>) {
  const [openGroup, setOpenGroup] = useState<Recency | null>(defaultOpen)
  if (items.length === 0) return <p className="py-8 text-center text-ink-3">{emptyText}</p>

  return (
    <div className="grid gap-3">
      {groupByRecency(items, getDate).map((group) => {
        const isOpen = group.key === openGroup
        const sum = sumMoney(group.items.map(getAmount))
        return (
          <Card key={group.key} className="p-0">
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
            {isOpen && <OpenGroup items={group.items} render={(visible) => renderGroup(visible, group.key)} />}
          </Card>
        )
      })}
    </div>
  )
}

function OpenGroup<Item>({ items, render }: { items: Item[]; render: (visible: Item[]) => ReactNode }) {
  const { visible, remaining, showMore } = useRenderLimit(items, undefined, items.length)
  return (
    <div className="grid gap-3 border-t pb-3 last:pb-0">
      {render(visible)}
      <ShowMoreButton remaining={remaining} onClick={showMore} />
    </div>
  )
}
