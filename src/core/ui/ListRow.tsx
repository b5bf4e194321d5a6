import type { ReactNode } from 'react'
import { classes } from './classes'
import { Skeleton } from './Skeleton'

type ListRowProps = {
  /** Of the record. With it the global search can lead to the row. */
  id?: string | number
  title: ReactNode
  detail?: ReactNode
  /** Before the text: a letter tile, an avatar, an icon. */
  start?: ReactNode
  /** Behind the text: an amount or a badge. It is never cut off, and moves below a text that needs the width. */
  end?: ReactNode
  /** Makes the whole row a button. */
  onClick?: () => void
  className?: string
}

/** A name that needs no more than half of a small phone's width. */
const SHORT = 14

/** Rows stand below each other in a card with `py-1`; a hairline parts them. */
export function ListRow({ id, title, detail, start, end, onClick, className }: ListRowProps) {
  const isShort = typeof title === 'string' && title.length <= SHORT
  const row = classes('list-row', onClick && 'active:bg-sunken', className)
  const content = (
    <>
      <span className={classes('flex min-w-0 grow items-center gap-3', isShort ? 'basis-36' : start ? 'basis-53' : 'basis-40')}>
        {start}
        <span className="min-w-0 grow">
          <span className="block font-semibold wrap-anywhere">{title}</span>
          {detail && <span className="block text-sm text-ink-3 wrap-anywhere">{detail}</span>}
        </span>
      </span>
      {end && <span className="ml-auto shrink-0 text-right font-semibold">{end}</span>}
    </>
  )
  return onClick ? (
    <button type="button" data-highlight-id={id} onClick={onClick} className={row}>
      {content}
    </button>
  ) : (
    <div data-highlight-id={id} className={row}>
      {content}
    </div>
  )
}

/** The same rows while their data are on the way. */
export function ListRowSkeletons({ count = 4, start = true }: { count?: number; start?: boolean }) {
  return (
    <div role="status" aria-label="Yuklanmoqda">
      {[...Array(count).keys()].map((row) => (
        <div key={row} className="list-row">
          {start && <Skeleton className="size-10 shrink-0 rounded-xl" />}
          <span className="min-w-0 flex-1">
            <Skeleton className="my-[3px] h-4 w-2/5" />
            <Skeleton className="my-[3px] h-3 w-3/5" />
          </span>
          <Skeleton className="h-4 w-20" />
        </div>
      ))}
    </div>
  )
}

/** A letter or an icon on a soft tile, the usual start of a row. */
export function Tile({ className, children }: { className?: string; children: ReactNode }) {
  return (
    <span aria-hidden className={classes('grid size-10 shrink-0 place-items-center rounded-xl font-bold [&_svg]:size-5', className)}>
      {children}
    </span>
  )
}
