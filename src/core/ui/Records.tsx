import type { UseQueryResult } from '@tanstack/react-query'
import { type ReactElement, type ReactNode, useState } from 'react'
import { useShowsCards } from '#/core/viewport'
import { Button } from './Button'
import { Card } from './Card'
import { EmptyState } from './EmptyState'
import { ListRowSkeletons } from './ListRow'
import { Loaded } from './Loaded'
import { RecordCards } from './RecordCards'
import { RecordTable, RecordTableRows } from './RecordTable'
import type { RecordView } from './recordColumns'
import { ShowMoreButton } from './ShowMoreButton'
import { useHighlight } from './useHighlight'

type WithId = { id: string | number }

/**
 * `query` is the read that the rows come from: the list shows the wait for it and its failure. `rows` are those that match
 * search and filters; without them it shows all that was read.
 */
type RowSource<Row> =
  { query: UseQueryResult<readonly Row[]>; rows?: readonly Row[] } | { query?: UseQueryResult<unknown>; rows: readonly Row[] | undefined }

type RecordsProps<Row extends WithId> = RecordView<Row> &
  RowSource<Row> & {
    title?: ReactNode
    /** Beside the title: a badge with the number found, a button. */
    end?: ReactNode
    /** Over the cards: the labels of what stands in line in them. It stays in sight. */
    head?: ReactNode
    /** Instead of rows: a text, or an `EmptyState` with the button that adds the first. */
    empty?: string | ReactElement
    /** While a search or filter is in use: takes it back. The empty list offers it. */
    onClear?: () => void
    /** What a failed read is called here. */
    failedTitle?: string
    /** How many cards are shown before "Yana ko'rsatish". */
    first?: number
  }

const TABLE_ROWS_AT_FIRST = 40

/** A list of records from one definition of columns: cards on phones and tablets, a table on wider screens. */
export function Records<Row extends WithId>(props: RecordsProps<Row>) {
  const {
    query,
    rows = query?.data as readonly Row[] | undefined, // the type of the props says so
    title,
    end,
    head,
    empty = "Ma'lumot topilmadi",
    onClear,
    failedTitle,
    first = 20,
    ...view
  } = props
  const showsCards = useShowsCards() || !view.columns
  if (query && !query.isEnabled) return null

  const waiting = <ListRowSkeletons start={view.start !== undefined} />
  const list = !rows ? (
    waiting
  ) : rows.length === 0 ? (
    <NoRows empty={empty} onClear={onClear} />
  ) : (
    <>
      {showsCards && head && <div className="records-head">{head}</div>}
      <Rows
        key={String(showsCards)}
        rows={rows}
        view={view}
        showsCards={showsCards}
        first={showsCards ? first : Math.max(first, TABLE_ROWS_AT_FIRST)}
      />
    </>
  )
  return (
    <Card className="records">
      {(title || end) && (
        <div className="flex min-h-12 flex-wrap items-center justify-between gap-x-3 border-b px-4 py-2.5">
          <h2>{title}</h2>
          {end}
        </div>
      )}
      {query ? (
        <Loaded query={query} waiting={waiting} failedTitle={failedTitle}>
          {() => list}
        </Loaded>
      ) : (
        list
      )}
    </Card>
  )
}

const ROWS_IN_PART = 10
const partOf = (position: number) => Math.floor(position / ROWS_IN_PART)

type RowsProps<Row> = { rows: readonly Row[]; view: RecordView<Row>; showsCards: boolean; first: number }

function Rows<Row extends WithId>({ rows, view, showsCards, first }: RowsProps<Row>) {
  const [shown, setShown] = useState(first)
  const highlight = useHighlight()
  const highlighted = highlight ? rows.findIndex((row) => String(row.id) === highlight) : -1
  if (highlighted >= shown) setShown(highlighted + 1)
  // The part that somebody was led to stays drawn, also when the address has forgotten it.
  const [keptPart, setKeptPart] = useState(0)
  if (highlighted >= 0 && partOf(highlighted) !== keptPart) setKeptPart(partOf(highlighted))

  const parts = Array.from({ length: partOf(Math.min(shown, rows.length) - 1) + 1 }, (_, part) => ({
    key: part,
    rows: rows.slice(part * ROWS_IN_PART, Math.min(shown, (part + 1) * ROWS_IN_PART)),
    isKept: part === keptPart,
    view,
  }))
  return (
    <>
      {showsCards ? (
        parts.map((part) => <RecordCards {...part} key={part.key} />)
      ) : (
        <RecordTable rows={rows} view={view}>
          {parts.map((part) => (
            <RecordTableRows {...part} key={part.key} />
          ))}
        </RecordTable>
      )}
      {rows.length > shown && (
        <div className="grid border-t p-3">
          {/* Each press shows as many again: the end of a long list is a few presses away. */}
          <ShowMoreButton remaining={rows.length - shown} onClick={() => setShown(2 * shown)} step={shown} />
        </div>
      )}
    </>
  )
}

function NoRows({ empty, onClear }: { empty: string | ReactElement; onClear?: () => void }) {
  if (typeof empty !== 'string' && !onClear) return empty
  return (
    <EmptyState
      title={typeof empty === 'string' ? empty : 'Hech narsa topilmadi'}
      action={
        onClear && (
          <Button variant="quiet" size="small" onClick={onClear}>
            Qidiruvni tozalash
          </Button>
        )
      }
    />
  )
}
