import { fmtSom } from '#/core/numberFormat'
import { ChartCard } from '#/core/ui/ChartCard'
import { LineChart } from '#/core/ui/LineChart'
import type { TrendPoint } from '../directorOverview'
import { compactAmount } from './amounts'

/** What the whole chain took in on each of the last 30 days. */
export function SalesTrendChart({ data }: { data: readonly TrendPoint[] }) {
  return (
    <ChartCard title="Savdo trendi · 30 kun" empty={!data.some(({ value }) => value > 0) && "Savdo ma'lumotlari mavjud emas"}>
      <LineChart
        isFilled
        labels={data.map(({ label }) => label)}
        series={[{ name: 'Savdo', values: data.map(({ value }) => value) }]}
        formatAxis={compactAmount}
        formatValue={fmtSom}
      />
    </ChartCard>
  )
}
