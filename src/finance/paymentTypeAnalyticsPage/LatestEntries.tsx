import { clockTime, formatYmd } from '#/core/days'
import { formatShortAmount } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { ListRow } from '#/core/ui/ListRow'
import { dayLabel, type PaymentSale } from './analyticsFigures'
import { ChannelTile } from './ChannelTile'
import type { PaymentType } from './paymentTypes'

type LatestEntriesProps = { entries: readonly PaymentSale[]; branchNames: ReadonlyMap<string, string>; channel: PaymentType }

export function LatestEntries({ entries, branchNames, channel }: LatestEntriesProps) {
  return (
    <Card className="px-0 pb-1">
      <h2 className="px-4 pb-1">Oxirgi tranzaksiyalar</h2>
      {entries.length === 0 && <p className="px-4 py-8 text-center text-ink-3">Hozircha tranzaksiyalar yo'q</p>}
      {entries.map(({ id, branch_id, created_at, amount }) => (
        <ListRow
          key={id}
          start={<ChannelTile channel={channel} />}
          title={branchNames.get(branch_id) ?? '—'}
          detail={momentInWords(created_at)}
          end={`+${formatShortAmount(amount)}`}
        />
      ))}
    </Card>
  )
}

/** "31 Dek 14:05" by the device's clock. */
const momentInWords = (moment: string) => `${dayLabel(formatYmd(new Date(moment)))} ${clockTime(moment)}`
