import { fmtSom } from '#/core/numberFormat'
import { StatCard } from '#/core/ui/StatCard'
import type { DashboardTotals } from './dashboardFigures'
import { percentChange } from './percentChange'

type GoodsAndSalesCardsProps = {
  current: DashboardTotals
  previous: DashboardTotals
  /** Period and branch: "Oy · Barcha filiallar". */
  scope: string
}

export function GoodsAndSalesCards({ current, previous, scope }: GoodsAndSalesCardsProps) {
  return (
    <div className="tiles">
      <FinanceFigureCard label="📦 Tovar kirimi" scope={scope} value={current.goodsIncoming} previous={previous.goodsIncoming} />
      <FinanceFigureCard
        label="🛒 Savdo"
        scope={scope}
        value={current.salesTotal}
        previous={previous.salesTotal}
        note="Qora kassa bilan, ortiqcha summasiz"
      />
    </div>
  )
}

type FinanceFigureCardProps = {
  label: string
  scope: string
  value: number
  previous: number
  /** How it differs from a figure with a similar name. */
  note?: string
}

function FinanceFigureCard({ label, scope, value, previous, note }: FinanceFigureCardProps) {
  const percent = percentChange(value, previous)
  return (
    <StatCard title={label} detail={scope} value={fmtSom(value)}>
      {note && <span className="text-ink-3 text-xs">{note}</span>}
      {percent !== undefined && (
        <span className={`text-xs ${percent >= 0 ? 'text-success' : 'text-destructive'}`}>
          {percent >= 0 && '+'}
          {percent.toFixed(1)}% oldingi davrga nisbatan
        </span>
      )}
    </StatCard>
  )
}
