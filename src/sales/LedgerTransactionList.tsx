import { ArrowDownToLine, ArrowUpFromLine, Undo2 } from 'lucide-react'
import { classes } from '#/core/ui/classes'
import { ListRow, Tile } from '#/core/ui/ListRow'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { describeLedgerRow, type LedgerRowNames } from './cash/ledgerRow'
import type { CashLedgerEntry } from './secondCash'

type LedgerTransactionListProps = LedgerRowNames & {
  rows: readonly CashLedgerEntry[]
  emptyText?: string
  /** So many rows are drawn at first; the others have a button of their own. */
  first?: number
}

/** Movements of the second cash in the order given. It stands in a card. */
export function LedgerTransactionList({ rows, emptyText = "Tranzaksiya yo'q", first, ...names }: LedgerTransactionListProps) {
  const { visible, remaining, showMore } = useRenderLimit(rows, first)
  if (rows.length === 0) return <p className="px-4 py-8 text-center text-ink-3">{emptyText}</p>
  return (
    <>
      {visible.map((row) => (
        <LedgerTransaction key={row.id} row={row} {...names} />
      ))}
      {remaining > 0 && (
        <div className="grid border-t p-3">
          <ShowMoreButton remaining={remaining} onClick={showMore} />
        </div>
      )}
    </>
  )
}

function LedgerTransaction({ row, ...names }: LedgerRowNames & { row: CashLedgerEntry }) {
  const { isIncoming, isReversal, title, amount, detail, balance } = describeLedgerRow(row, names)
  const Icon = isReversal ? Undo2 : isIncoming ? ArrowDownToLine : ArrowUpFromLine
  return (
    <ListRow
      start={
        <Tile className={isIncoming ? 'tone-success' : 'tone-destructive'}>
          <Icon />
        </Tile>
      }
      title={
        <span className="flex flex-wrap justify-between gap-x-3">
          {title}
          <span className={classes('amount ml-auto', isIncoming ? 'text-success' : 'text-destructive')}>{amount}</span>
        </span>
      }
      detail={
        <>
          {detail}
          {row.note && <span className="line-clamp-2">{row.note}</span>}
          <span className="block">{balance}</span>
        </>
      }
    />
  )
}
