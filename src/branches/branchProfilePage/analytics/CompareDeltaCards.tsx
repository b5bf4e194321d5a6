import { TrendingDown, TrendingUp } from 'lucide-react'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { type BranchAnalytics, compactSum, percentChange } from './branchAnalytics'
import { signed } from './insights'

export function CompareDeltaCards({ metrics }: { metrics: BranchAnalytics }) {
  const { aTotal, bTotal, profitA, profitB, aExp, bExp, avgA, avgB } = metrics
  return (
    <div className="tiles lg:tiles-4">
      <CompareDeltaCard title="Savdo farqi" a={aTotal} b={bTotal} />
      <CompareDeltaCard title="Foyda farqi" a={profitA} b={profitB} />
      <CompareDeltaCard title="Xarajat farqi" a={aExp} b={bExp} isInverted />
      <CompareDeltaCard title="O'rtacha/kun" a={avgA} b={avgB} />
    </div>
  )
}

/** `isInverted`: less is better. */
function CompareDeltaCard({ title, a, b, isInverted = false }: { title: string; a: number; b: number; isInverted?: boolean }) {
  const difference = a - b
  const hasRisen = difference >= 0
  const Arrow = hasRisen ? TrendingUp : TrendingDown
  return (
    <Card className="stat-card">
      <h3 className="font-medium text-ink-2 text-sm">{title}</h3>
      <p
        className={classes('flex flex-wrap items-center gap-x-2 font-bold', hasRisen === isInverted ? 'text-destructive' : 'text-success')}
      >
        <span className="amount text-xl">
          {hasRisen && '+'}
          {compactSum(difference)}
        </span>
        <span className="flex items-center gap-1 text-sm">
          <Arrow aria-hidden className="size-4" />
          {signed(percentChange(a, b))}%
        </span>
      </p>
      <p className="text-ink-3 text-xs">
        A: {compactSum(a)} · B: {compactSum(b)}
      </p>
    </Card>
  )
}
