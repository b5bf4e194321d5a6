import type { DayKey } from '#/core/days'
import { formatShortAmount } from '#/core/numberFormat'
import { Figure } from '#/core/ui/Figure'
import { HeroCard } from '#/core/ui/HeroCard'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { channelTotals, type PaymentSale } from './analyticsFigures'

const TILES = [
  { key: 'today', label: 'Bugun' },
  { key: 'week', label: 'Hafta' },
  { key: 'month', label: 'Oy' },
  { key: 'quarter', label: 'Chorak' },
  { key: 'year', label: 'Yil' },
  { key: 'all', label: 'Jami' },
] as const

/** The month so far, and the other running totals. */
export function ChannelBalance({ sales, today }: { sales: readonly PaymentSale[]; today: DayKey }) {
  const totals = channelTotals(sales, today)
  const month = useAnimatedNumber(Math.round(totals.month))
  return (
    <HeroCard>
      <h2 className="font-normal text-sm text-white/85">Joriy oy balansi</h2>
      <Figure value={month} size="hero" />
      <dl className="mt-3 grid grid-cols-3 gap-2 md:grid-cols-6">
        {TILES.map(({ key, label }) => (
          <div key={key} className="min-w-0 rounded-field bg-white/10 p-2">
            <dt className="text-xs text-white/85">{label}</dt>
            <dd>
              <Figure value={formatShortAmount(totals[key])} />
              <span className="block font-normal text-xs text-white/85">so'm</span>
            </dd>
          </div>
        ))}
      </dl>
    </HeroCard>
  )
}
