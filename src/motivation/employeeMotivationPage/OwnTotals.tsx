import { BadgeDollarSign, CircleCheck, Gift } from 'lucide-react'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { useToday } from '#/core/useToday'
import { formatBonus, netBonus, paidBonus, unpaidBonus } from '../bonusFigures'
import { bonusOfMonth } from './ownFigures'
import type { OwnMotivation } from './ownMotivation'

/** What the employee has earned, got and still gets, over all campaigns. */
export function OwnTotals({ rows }: { rows: OwnMotivation }) {
  const unpaid = unpaidBonus(rows)
  const thisMonth = bonusOfMonth(rows, useToday())
  return (
    <div className="tiles">
      <StatCard title="Jami" value={formatBonus(netBonus(rows))} icon={Gift} className="text-gold-ink">
        <span className="text-ink-3 text-xs">so'm (sof)</span>
      </StatCard>
      <StatCard title="To'langan" value={formatBonus(paidBonus(rows))} icon={CircleCheck} color="success" className="text-success">
        <span className="text-ink-3 text-xs">so'm</span>
      </StatCard>
      <StatCard
        title="To'lanmagan"
        value={formatBonus(unpaid)}
        icon={BadgeDollarSign}
        color={unpaid > 0 ? 'destructive' : undefined}
        isMain
      >
        <span className="text-sm">bu oy: {formatBonus(thisMonth)}</span>
      </StatCard>
    </div>
  )
}

export const OwnTotalsWaiting = () => <TileSkeletons count={3} className="tiles *:h-19" />
