import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { ChartCard } from '#/core/ui/ChartCard'
import { DonutChart } from '#/core/ui/DonutChart'

/** Today's takings beside what was spent. */
export function CashSplitDonut({ sales, expense }: { sales: number; expense: number }) {
  const slices = [
    { name: 'Savdo', value: Math.max(0, toAmount(sales)) },
    { name: 'Xarajat', value: Math.max(0, toAmount(expense)) },
  ]
  return (
    <ChartCard title="Bugungi pul harakati" empty={slices.every(({ value }) => value === 0) && 'Bugun harakat qayd etilmagan'}>
      <DonutChart slices={slices} decimals={0} thickness={24} formatValue={fmtSom} />
    </ChartCard>
  )
}
