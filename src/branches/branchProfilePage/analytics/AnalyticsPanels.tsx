import { Activity, CalendarDays, ChartLine, ChartPie, Clock, type LucideIcon } from 'lucide-react'
import type { ReactNode } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { DonutChart } from '#/core/ui/DonutChart'
import { EmptyState } from '#/core/ui/EmptyState'
import { Figure } from '#/core/ui/Figure'
import { LineChart } from '#/core/ui/LineChart'
import { NOT_IN_PROFIT } from '#/finance/financeTotals'
import type { PeriodLabels } from './AnalyticsHeader'
import { type BranchAnalytics, compactSum } from './branchAnalytics'
import { SalesHeatmap } from './SalesHeatmap'
import { shortDate } from './shortDate'

export function AnalyticsPanels({ metrics, labels }: { metrics: BranchAnalytics; labels: PeriodLabels }) {
  const { compare, hourly, peakHour, topDays, heatmap } = metrics
  return (
    <>
      <AnalyticsPanel icon={ChartLine} title={`${labels.a} vs ${labels.b}`}>
        <LineChart
          isFilled
          labels={compare.map(({ idx }) => String(idx))}
          series={[
            { name: labels.a, values: compare.map(({ a }) => a) },
            { name: labels.b, values: compare.map(({ b }) => b) },
          ]}
          formatAxis={compactSum}
          formatValue={fmtSom}
          formatLabel={(idx) => `Kun ${idx}`}
        />
      </AnalyticsPanel>
      <AnalyticsPanel icon={ChartPie} title={`Xarajat vs Foyda · ${labels.a}`}>
        <ProfitExpenseDonut profit={metrics.profitA} expense={metrics.aExp} />
        <p className="text-ink-3 text-xs">Sof foyda: {NOT_IN_PROFIT}</p>
      </AnalyticsPanel>
      <AnalyticsPanel icon={Clock} title={`Soatlik faollik · ${labels.a}`}>
        <BarChart
          labels={hourly.map(({ hour }) => hour)}
          series={[{ name: 'Savdo', values: hourly.map(({ value }) => value) }]}
          formatAxis={compactSum}
          formatValue={fmtSom}
        />
        <p className="text-ink-2 text-sm">⚡ Peak soat: {peakHour}</p>
        <p className="text-ink-3 text-xs">Savdo tizimga kiritilgan soat bo‘yicha</p>
      </AnalyticsPanel>
      <AnalyticsPanel icon={CalendarDays} title="Top 5 kun">
        <TopDays days={topDays} />
      </AnalyticsPanel>
      <AnalyticsPanel icon={Activity} title="Savdo Heatmap · So'nggi 90 kun">
        <SalesHeatmap days={heatmap} />
      </AnalyticsPanel>
    </>
  )
}

function AnalyticsPanel({ icon: Icon, title, children }: { icon: LucideIcon; title: string; children: ReactNode }) {
  return (
    <Card className="grid min-w-0 gap-3">
      <h2 className="flex items-center gap-2">
        <Icon aria-hidden className="size-5 shrink-0 text-primary" />
        {title}
      </h2>
      {children}
    </Card>
  )
}

function ProfitExpenseDonut({ profit, expense }: { profit: number; expense: number }) {
  const slices = [
    { name: 'Foyda', value: Math.max(0, profit), color: 'var(--color-success)' },
    { name: 'Xarajat', value: Math.max(0, expense), color: 'var(--color-destructive)' },
  ]
  if (slices.every(({ value }) => value === 0)) return <EmptyState title="Ma'lumot yo'q" />
  return (
    <DonutChart slices={slices} formatValue={fmtSom}>
      Sof foyda
      <Figure size="ring" value={compactSum(profit)} className={profit >= 0 ? 'text-success' : 'text-destructive'} />
    </DonutChart>
  )
}

function TopDays({ days }: { days: BranchAnalytics['topDays'] }) {
  const most = days[0]?.value ?? 1
  if (days.length === 0) return <EmptyState title="Ma'lumot yo'q" />
  return (
    <ol className="grid gap-2.5">
      {days.map(({ sana, value }, index) => (
        <li key={sana} className="flex items-center gap-3 text-sm">
          <span
            className={classes(
              'grid size-7 shrink-0 place-items-center rounded-full font-bold',
              index === 0 ? 'tone-gold' : 'tone-neutral',
            )}
          >
            {index + 1}
          </span>
          <span className="w-14 shrink-0">{shortDate(sana)}</span>
          <span aria-hidden className="h-2.5 flex-1 overflow-hidden rounded-full bg-sunken">
            <span className="block h-full rounded-full bg-primary" style={{ width: `${(value / most) * 100}%` }} />
          </span>
          <span className="amount w-14 text-right font-semibold">{compactSum(value)}</span>
        </li>
      ))}
    </ol>
  )
}
