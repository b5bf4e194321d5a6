import { Hourglass } from 'lucide-react'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { EntryRow } from '#/core/ui/EntryRow'
import { MoneyText } from '#/core/ui/MoneyText'
import { RowActions } from '#/core/ui/RowActions'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { originOf, sidesOf, type TransferNames } from './TransferCard'
import { onlyPossible, type TransferActionsProps, transferActions } from './transferActions'
import { canDecide, type PendingTransferItem, type TransferPair } from './transferModel'

type PendingTransfersCardProps = Pick<TransferActionsProps, 'viewer' | 'onStep'> & {
  items: readonly PendingTransferItem[]
  names: TransferNames
  isBusy: (pair: TransferPair) => boolean
}

/** The transfers that wait for their receiver, of any day. */
export function PendingTransfersCard({ items, names, viewer, isBusy, onStep }: PendingTransfersCardProps) {
  const isSettled = useIsSettled(items.map(({ key }) => ({ id: key })))
  if (items.length === 0) return null
  return (
    <section className="overflow-hidden rounded-card border border-warning/25 bg-surface">
      <div className="tone-warning badge-row flex flex-wrap items-center gap-x-2 px-4 py-2.5">
        <Hourglass aria-hidden className="size-4.5" />
        <h2 className="text-inherit">Tasdiq kutilmoqda</h2>
        <Badge tone="warning" className="bg-surface!">
          {items.length}
        </Badge>
        <span className="text-sm">· yo'lda {fmtSom(sumMoney(items.map(({ amount }) => amount)))}</span>
      </div>
      <ul className={classes(!isSettled && 'resting')}>
        {items.map((item) => (
          <PendingTransfer key={item.key} pair={item} names={names} viewer={viewer} isBusy={isBusy(item)} onStep={onStep} />
        ))}
      </ul>
    </section>
  )
}

function PendingTransfer({ names, ...asked }: TransferActionsProps & { names: TransferNames }) {
  const { pair, viewer, isBusy } = asked
  const { approve, reject, cancel, receipt } = transferActions(asked)
  return (
    <li className="record py-2.5">
      <EntryRow
        name={sidesOf(pair, names.branches)}
        amount={
          <span className="text-warning">
            <MoneyText text={fmtSom(pair.amount)} />
          </span>
        }
        actions={onlyPossible([cancel, receipt])}
      >
        <div className="flex items-center">
          <div className="min-w-0 flex-1">
            <p className="flex flex-wrap gap-x-2">
              <span>{originOf(pair, names.staff)}</span>
              <span className="text-ink-2">{pair.note}</span>
            </p>
            {!canDecide(viewer, pair) && <p className="text-warning">Qabul qiluvchi filial tasdiqlashini kutmoqda</p>}
          </div>
          {approve && reject && (
            <RowActions
              of={sidesOf(pair, names.branches)}
              actions={[
                { ...approve, agreeing: true, busy: isBusy },
                { ...reject, destructive: true },
              ]}
              className="-my-1 -mr-3"
            />
          )}
        </div>
      </EntryRow>
    </li>
  )
}
