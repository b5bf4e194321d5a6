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
      <FinanceFigureCard label="🛒 Savdo" scope={scope} value={current.salesTotal} previous={previous.salesTotal} />
    </div>
  )
}

function FinanceFigureCard({ label, scope, value, previous }: { label: string; scope: string; value: number; previous: number }) {
  const percent = percentChange(value, previous)
  return (
    <StatCard title={label} detail={scope} value={fmtSom(value)}>
      {percent !== undefined && (
        <span className={`text-xs ${percent >= 0 ? 'text-success' : 'text-destructive'}`}>
          {percent >= 0 && '+'}
          {percent.toFixed(1)}% oldingi davrga nisbatan
        </span>
      )}
    </StatCard>
  )
}
