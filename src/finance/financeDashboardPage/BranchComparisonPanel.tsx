import { fmtSom } from '#/core/numberFormat'
import { Amount } from '#/core/ui/Amount'
import { BarChart } from '#/core/ui/BarChart'
import { ChartCard } from '#/core/ui/ChartCard'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { compactAxisLabel } from './compactAxisLabel'
import type { BranchFinanceRow } from './dashboardFigures'

const money = (value: number, className?: string) => <Amount value={Math.round(value)} unit="so'm" className={className} />

const COLUMNS: Column<BranchFinanceRow>[] = [
  { label: 'Filial', value: ({ name }) => name },
  { label: 'Aylanma', value: ({ turnover }) => money(turnover), amount: true },
  { label: 'Yalpi foyda', value: ({ grossProfit }) => money(grossProfit), amount: true },
  { label: 'Xarajat', value: ({ expense }) => money(expense), amount: true },
  {
    label: 'Sof foyda',
    value: ({ netProfit }) => money(netProfit, netProfit >= 0 ? 'text-success' : 'text-destructive'),
    amount: true,
    strong: true,
  },
  { label: 'Ulush', value: ({ sharePct }) => `${sharePct.toFixed(1)}%` },
]

const MOST_BARS = 12

export function BranchComparisonPanel({ rows }: { rows: readonly BranchFinanceRow[] }) {
  const highest = rows.slice(0, MOST_BARS)
  return (
    <>
      <ChartCard title="Filiallar taqqoslash" detail={`${rows.length} ta filial`} empty={rows.length === 0 && "Ma'lumot yo'q"}>
        <BarChart
          labels={highest.map(({ name }) => name)}
          shortenLabel={(name) => (name.length > 20 ? `${name.slice(0, 19)}…` : name)}
          series={[
            { name: 'aylanma', values: highest.map(({ turnover }) => turnover) },
            { name: 'foyda', values: highest.map(({ netProfit }) => netProfit) },
          ]}
          formatAxis={compactAxisLabel}
          formatValue={fmtSom}
        />
      </ChartCard>
      {rows.length > 0 && <Records rows={rows} columns={COLUMNS} />}
    </>
  )
}
