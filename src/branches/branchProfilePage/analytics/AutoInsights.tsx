import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import type { PeriodLabels } from './AnalyticsHeader'
import type { BranchAnalytics } from './branchAnalytics'
import { findInsights } from './insights'

const TONES = { good: 'tone-success', warn: 'tone-destructive', info: 'tone-primary' }

export function AutoInsights({ metrics, labels }: { metrics: BranchAnalytics; labels: PeriodLabels }) {
  return (
    <Card className="grid gap-2.5">
      <div className="flex items-center justify-between gap-3">
        <h2>AI Insight</h2>
        <Badge>Avto tahlil</Badge>
      </div>
      {findInsights(metrics, labels.a, labels.b).map(({ sign, text, tone }) => (
        <p key={text} className={`flex gap-2.5 rounded-field px-3 py-2.5 text-sm ${TONES[tone]}`}>
          <span aria-hidden>{sign}</span>
          <span className="min-w-0 text-ink">{text}</span>
        </p>
      ))}
    </Card>
  )
}
