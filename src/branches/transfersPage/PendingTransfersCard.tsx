import { Hourglass } from 'lucide-react'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { Badge } from '#/core/ui/Badge'
import { MoneyText } from '#/core/ui/MoneyText'
import { TransferButtons, type TransferButtonsProps } from './TransferButtons'
import { originOf, sidesOf, type TransferNames } from './TransferCard'
import { canDecide, type PendingTransferItem, type TransferPair } from './transferModel'

type PendingTransfersCardProps = Pick<TransferButtonsProps, 'viewer' | 'onStep'> & {
  items: readonly PendingTransferItem[]
  names: TransferNames
  isBusy: (pair: TransferPair) => boolean
}

/** The transfers that wait for their receiver, of any day. */
export function PendingTransfersCard({ items, names, viewer, isBusy, onStep }: PendingTransfersCardProps) {
  if (items.length === 0) return null
  return (
    <section className="overflow-hidden rounded-card border border-warning/25 bg-surface">
      <div className="tone-warning flex min-h-12 flex-wrap items-center gap-x-2 px-4 py-2.5">
        <Hourglass aria-hidden className="size-4.5" />
        <h2 className="text-inherit">Tasdiq kutilmoqda</h2>
        <Badge tone="warning" className="bg-surface!">
          {items.length}
        </Badge>
        <span className="text-sm">· yo'lda {fmtSom(sumMoney(items.map(({ amount }) => amount)))}</span>
      </div>
      <ul>
        {items.map((item) => (
          <li key={item.key} className="record grid gap-2">
            <div className="flex flex-wrap items-baseline justify-between gap-x-3">
              <p className="min-w-0 font-semibold wrap-anywhere">{sidesOf(item, names.branches)}</p>
              <span className="ml-auto font-semibold text-warning">
                <MoneyText text={fmtSom(item.amount)} />
              </span>
            </div>
            <div className="text-ink-3 text-sm wrap-anywhere">
              <p>{originOf(item, names.staff)}</p>
              {item.note && <p className="text-ink-2">{item.note}</p>}
              {!canDecide(viewer, item) && <p className="text-warning">Qabul qiluvchi filial tasdiqlashini kutmoqda</p>}
            </div>
            <TransferButtons pair={item} viewer={viewer} isBusy={isBusy(item)} onStep={onStep} />
          </li>
        ))}
      </ul>
    </section>
  )
}
