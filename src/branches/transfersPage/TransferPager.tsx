import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { hapticTap } from '#/core/haptics'
import { Button } from '#/core/ui/Button'

const PAGE_ROWS = 20

type Place<Row> = { rows: readonly Row[]; page: number; turned?: 'forward' | 'back' }

/** Twenty rows at a time. Another list begins at its first page. */
export function usePages<Row>(rows: readonly Row[]) {
  const [place, setPlace] = useState<Place<Row>>({ rows, page: 1 })
  const pages = Math.max(1, Math.ceil(rows.length / PAGE_ROWS))
  if (place.rows !== rows && !isSameList(place.rows, rows)) setPlace({ rows, page: 1 })
  const page = Math.min(place.page, pages)
  const first = (page - 1) * PAGE_ROWS
  return {
    visible: rows.slice(first, first + PAGE_ROWS),
    turned: place.turned,
    pager: {
      page,
      pages,
      first: first + 1,
      last: Math.min(first + PAGE_ROWS, rows.length),
      total: rows.length,
      onPage: (next: number) => {
        if (next >= 1 && next <= pages) setPlace({ rows, page: next, turned: next > page ? 'forward' : 'back' })
      },
    },
  }
}

const isSameList = (one: readonly unknown[], other: readonly unknown[]) =>
  one.length === other.length && one.every((row, position) => row === other[position])

type TransferPagerProps = ReturnType<typeof usePages>['pager'] & { compact?: boolean }

export function TransferPager({ page, pages, first, last, total, onPage, compact = false }: TransferPagerProps) {
  if (pages <= 1) return null
  const turn = (next: number) => () => {
    hapticTap()
    onPage(next)
  }
  return (
    <div className="flex items-center justify-between gap-3 border-t px-4 py-2">
      <Button variant="outline" size="icon" aria-label="Oldingi sahifa" disabled={page === 1} onClick={turn(page - 1)}>
        <ChevronLeft aria-hidden />
      </Button>
      <p className="text-center text-sm">
        <span className="font-semibold">
          {page} / {pages}
        </span>
        {!compact && (
          <span className="block text-ink-3">
            {first}–{last} / {total} operatsiya
          </span>
        )}
      </p>
      <Button variant="outline" size="icon" aria-label="Keyingi sahifa" disabled={page === pages} onClick={turn(page + 1)}>
        <ChevronRight aria-hidden />
      </Button>
    </div>
  )
}
