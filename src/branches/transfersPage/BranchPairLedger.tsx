/*
 * Shows the transfers between every two branches as a list of rows that open. groupBranchPairs
 * turns the transfers into pairs; each pair goes to PairSummary for its totals, and its items go
 * to PairTransfers once the row is open. The outer component holds the key of the open row, while
 * paging belongs to the opened part. Branch names are looked up in the map that is passed down.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { formatDateDmy, formatDateTime } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { NamesById } from '#/core/query/referenceData'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { MoneyText } from '#/core/ui/MoneyText'
import { type BranchPairBalance, groupBranchPairs, pairBalance } from './pairLedger'
import { sidesOf } from './TransferCard'
import { TransferPager, usePages } from './TransferPager'
import { statusOf, TRANSFER_STATUSES, type TransferPair } from './transferModel'

type BranchPairLedgerProps = { transfers: readonly TransferPair[]; branches: NamesById }

/** What every two branches have given each other. */
export function BranchPairLedger({ transfers, branches }: BranchPairLedgerProps) {
  // One key for the whole list, so opening a row closes the one before. A key that has dropped out
  // of the pairs matches no row, and then nothing is open.
  const [openKey, setOpenKey] = useState<string>()
  // The latest activity comes first. The times are compared as parsed moments, because texts with
  // different offsets would not sort by time.
  const pairs = groupBranchPairs(transfers).sort((one, other) => Date.parse(other.lastAt) - Date.parse(one.lastAt))
  if (pairs.length === 0) return <p className="px-4 py-8 text-center text-ink-3">Davrda oldi-berdi yo'q</p>
  return (
    <ul>
      {pairs.map((pair) => {
        // PairTransfers is mounted for the open row alone, so closing a row drops its state and
        // its next opening starts afresh.
        const isOpen = pair.key === openKey
        return (
          <li key={pair.key} className="border-t first:border-t-0">
            <button
              type="button"
              aria-expanded={isOpen}
              onClick={() => setOpenKey(isOpen ? undefined : pair.key)}
              className="grid w-full gap-2.5 px-4 py-3 text-left active:bg-sunken"
            >
              <PairSummary pair={pair} branches={branches} isOpen={isOpen} />
            </button>
            {isOpen && <PairTransfers items={pair.items} branches={branches} />}
          </li>
        )
      })}
    </ul>
  )
}

/**
 * Sits inside the button of its row. HTML allows only phrasing content there, which is why the
 * layout is built from spans with grid and flex classes instead of divs.
 */
function PairSummary({ pair, branches, isOpen }: { pair: BranchPairBalance; branches: NamesById; isOpen: boolean }) {
  const { a, b, aToB, bToA, pending, opsCount, lastAt } = pair
  // A branch that is missing from the map shows as a dash, and the row keeps its figures.
  const nameOf = (id: string) => branches.get(id) ?? '—'
  // Also the whole of the bar: with 300 from a to b and 100 back, the turnover is 400 and the
  // coloured part takes 75%, while the rest shows the track behind it. At a turnover of 0 the bar
  // is split in half, since 0 / 0 would give no valid width.
  const turnover = sumMoney([aToB, bToA])
  // The badge goes by debtor, not by net: without a debtor the pair is shown as even and net is
  // not used.
  const { net, debtor } = pairBalance(pair)
  return (
    <>
      <span className="flex items-start gap-2">
        <ChevronDown aria-hidden className={classes('mt-0.5 size-5 shrink-0 text-ink-3 transition-transform', !isOpen && '-rotate-90')} />
        <span className="min-w-0 flex-1 font-semibold wrap-anywhere">
          {nameOf(a)} ↔ {nameOf(b)}
        </span>
        <span className="text-ink-3 text-sm">{formatDateDmy(lastAt)}</span>
      </span>
      <span aria-hidden className="flex h-1.5 overflow-hidden rounded-full bg-teal">
        <span className="bg-primary" style={{ width: `${turnover === 0 ? 50 : (aToB / turnover) * 100}%` }} />
      </span>
      <span className="grid grid-cols-2 gap-2">
        {[
          { from: a, to: b, amount: aToB },
          { from: b, to: a, amount: bToA },
        ].map(({ from, to, amount }) => (
          <span key={from} className="min-w-0 rounded-field bg-sunken px-3 py-2">
            <span className="block text-ink-2 text-xs wrap-anywhere">
              {nameOf(from)} → {nameOf(to)}
            </span>
            <Figure size="row" value={Math.round(amount)} />
          </span>
        ))}
      </span>
      <span className="flex flex-wrap gap-1.5">
        <Badge>
          Umumiy aylanma: {fmtSom(turnover)} · {opsCount} operatsiya
        </Badge>
        <Badge tone={debtor ? 'primary' : 'success'}>
          {debtor ? `${nameOf(debtor)} hisobiga sof qo'shilgan: ${fmtSom(net)}` : 'Muvozanat: teng'}
        </Badge>
        {pending > 0 && <Badge tone="warning">Yo'lda: {fmtSom(pending)}</Badge>}
      </span>
    </>
  )
}

function PairTransfers({ items, branches }: { items: readonly TransferPair[]; branches: NamesById }) {
  // The hook takes all items and returns the ones to draw, along with the props that TransferPager
  // needs to move between pages.
  const { visible, pager } = usePages(items)
  return (
    <div className="border-t bg-page">
      <ul>
        {visible.map((pair) => {
          const status = statusOf(pair)
          // Everything but approved and pending is struck through, so a status added later would
          // look undone until it is named here.
          const isUndone = status !== 'approved' && status !== 'pending'
          return (
            <li key={pair.key} className="list-row">
              <span className="min-w-0 grow basis-40">
                <span className="block font-medium wrap-anywhere">{sidesOf(pair, branches)}</span>
                <span className="block text-ink-3 text-sm">{formatDateTime(pair.created_at)}</span>
              </span>
              <span className="ml-auto text-right">
                <span className={classes('block font-semibold', isUndone && 'text-ink-3 line-through')}>
                  <MoneyText text={fmtSom(pair.amount)} />
                </span>
                <span className="block text-ink-3 text-sm">{TRANSFER_STATUSES[status].label}</span>
              </span>
            </li>
          )
        })}
      </ul>
      <TransferPager {...pager} compact />
    </div>
  )
}
