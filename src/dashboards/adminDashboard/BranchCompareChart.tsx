import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { BarChart } from '#/core/ui/BarChart'
import { ChartCard } from '#/core/ui/ChartCard'
import type { OverviewBranch } from '../directorOverview'
import { compactAmount } from './amounts'

const MOST_BARS = 8
const MOST_LETTERS = 14

const shorten = (name: string) => (name.length > MOST_LETTERS ? `${name.slice(0, MOST_LETTERS - 1)}…` : name)

/** The branches that sold most in the chosen period. */
export function BranchCompareChart({ branches }: { branches: readonly Pick<OverviewBranch, 'nom' | 'sales'>[] }) {
  const highest = branches
    .map(({ nom, sales }) => ({ nom, value: toAmount(sales) }))
    .sort((a, b) => b.value - a.value)
    .slice(0, MOST_BARS)
  return (
    <ChartCard title="Filiallar savdosi" empty={!highest.some(({ value }) => value > 0) && "Savdo ma'lumotlari mavjud emas"}>
      <BarChart
        isLying
        labels={highest.map(({ nom }) => nom)}
        shortenLabel={shorten}
        series={[{ name: 'Savdo', values: highest.map(({ value }) => value) }]}
        formatAxis={compactAmount}
        formatValue={fmtSom}
      />
    </ChartCard>
  )
}
