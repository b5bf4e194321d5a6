import { formatShortAmount } from '#/core/numberFormat'
import { ChartCard } from '#/core/ui/ChartCard'
import { ProgressBar } from '#/core/ui/ProgressBar'
import type { BranchShare } from './analyticsFigures'

const MOST_BRANCHES = 6

export function TopBranches({ shares }: { shares: readonly BranchShare[] }) {
  return (
    <ChartCard title="Top filiallar">
      <ol className="grid gap-3">
        {shares.slice(0, MOST_BRANCHES).map(({ id, name, percent, total }, index) => (
          <li key={id} className="flex gap-3">
            <span className="w-5 text-right font-semibold text-ink-3">{index + 1}</span>
            <div className="min-w-0 flex-1">
              <p className="font-semibold wrap-anywhere">{name}</p>
              <ProgressBar percent={percent} label={`${percent.toFixed(1)}% • ${formatShortAmount(total)}`} className="mt-1" />
            </div>
          </li>
        ))}
      </ol>
    </ChartCard>
  )
}
