import { TrendingDown, TrendingUp } from 'lucide-react'
import type { ReactNode } from 'react'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { type BranchAnalytics, compactSum } from './branchAnalytics'
import { signed } from './insights'
import { shortMoment } from './shortDate'

export type PeriodLabels = { a: string; b: string }

export function AnalyticsHeader({ metrics, labels }: { metrics: BranchAnalytics; labels: PeriodLabels }) {
  const { aTotal, bTotal, delta, todayTotal, activeUsers, lastSaleAt } = metrics
  const hasGrown = delta >= 0
  const Arrow = hasGrown ? TrendingUp : TrendingDown
  return (
    <Card className="grid gap-3">
      <div>
        <p className="text-ink-3 text-xs">
          Analytics Center · {labels.a} vs {labels.b}
        </p>
        <p className="font-bold text-3xl">
          {compactSum(aTotal)} <span className="font-medium text-ink-3 text-sm">so'm · {labels.a}</span>
        </p>
        <p className="text-ink-2 text-sm">Tanlangan period umumiy savdo · ikkinchi kassasiz</p>
      </div>
      <dl className="flex flex-wrap gap-2">
        <HeroStat label="O'sish" className={hasGrown ? 'text-success' : 'text-destructive'}>
          <Arrow aria-hidden className="size-4 shrink-0" />
          {signed(delta)}%
        </HeroStat>
        <HeroStat label="Bugun">{compactSum(todayTotal)}</HeroStat>
        <HeroStat label="Live">
          <span
            aria-hidden
            className={classes('size-2 shrink-0 animate-breathe rounded-full', activeUsers > 0 ? 'bg-success' : 'bg-ink-3')}
          />
          {activeUsers > 0 ? `${activeUsers} aktiv` : 'Tinch'}
        </HeroStat>
      </dl>
      <div className="flex flex-wrap gap-2">
        <Badge>
          {labels.b}: {compactSum(bTotal)}
        </Badge>
        <Badge tone={hasGrown ? 'success' : 'destructive'}>
          {hasGrown ? `📈 ${signed(delta)}% oshgan` : `📉 ${signed(delta)}% kamaygan`}
        </Badge>
        {lastSaleAt && <Badge>Oxirgi savdo: {shortMoment(lastSaleAt)}</Badge>}
      </div>
    </Card>
  )
}

function HeroStat({ label, className, children }: { label: string; className?: string; children: ReactNode }) {
  return (
    <div className="flex-1 basis-22 rounded-field bg-sunken px-2.5 py-2">
      <dt className="text-ink-3 text-xs">{label}</dt>
      <dd className={classes('amount flex items-center gap-1 font-semibold', className)}>{children}</dd>
    </div>
  )
}
