import { useState } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { ChartCard } from '#/core/ui/ChartCard'
import { LineChart } from '#/core/ui/LineChart'
import { Segmented } from '#/core/ui/Segmented'
import { compactAxisLabel } from './compactAxisLabel'
import type { TrendBucket } from './dashboardFigures'

const TREND_METRICS = [
  { value: 'turnover', label: 'Aylanma' },
  { value: 'grossProfit', label: 'Yalpi foyda' },
  { value: 'expense', label: 'Xarajat' },
  { value: 'netProfit', label: 'Sof foyda' },
] as const

type TrendMetric = (typeof TREND_METRICS)[number]['value']

export function FinanceTrendChart({ trend }: { trend: readonly TrendBucket[] }) {
  const [metric, setMetric] = useState<TrendMetric>('turnover')
  const name = TREND_METRICS.find(({ value }) => value === metric)?.label ?? ''
  return (
    <ChartCard title="Vaqt bo'yicha trend" detail={`${trend.length} nuqta`}>
      <Segmented label="Ko'rsatkich" value={metric} onChange={setMetric} options={TREND_METRICS} className="-mx-2" />
      {trend.length === 0 ? (
        <p className="py-8 text-center text-ink-3">Ma'lumot yo'q</p>
      ) : (
        <LineChart
          isFilled
          labels={trend.map(({ label }) => label)}
          series={[{ name, values: trend.map((bucket) => bucket[metric]) }]}
          formatAxis={compactAxisLabel}
          formatValue={fmtSom}
        />
      )}
    </ChartCard>
  )
}
