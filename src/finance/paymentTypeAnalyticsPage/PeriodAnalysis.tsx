import { useState } from 'react'
import { type DateRange, type DayKey, periodStart } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom, formatShortAmount } from '#/core/numberFormat'
import { useBranchNames } from '#/core/query/referenceData'
import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { ChartCard } from '#/core/ui/ChartCard'
import { DonutChart } from '#/core/ui/DonutChart'
import { Figure } from '#/core/ui/Figure'
import { LineChart } from '#/core/ui/LineChart'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { compareMonths, computePeriodFigures, describeFigures, type PaymentSale, previousMonth } from './analyticsFigures'
import { BranchFlowMap } from './BranchFlowMap'
import { LatestEntries } from './LatestEntries'
import { MonthComparisonCard } from './MonthComparisonCard'
import type { PaymentType } from './paymentTypes'
import { TopBranches } from './TopBranches'

const WEEKDAYS = ['Du', 'Se', 'Cho', 'Pa', 'Ju', 'Sha', 'Yak']
const SHARE_COLORS = ['#f59e0b', '#0ea5e9', '#10b981', '#8b5cf6', '#f43f5e', '#22d3ee']

type PeriodAnalysisProps = {
  channel: PaymentType
  sales: readonly PaymentSale[]
  range: DateRange
  today: DayKey
  isForDirector: boolean
}

/** Everything that the chosen period changes. */
export function PeriodAnalysis({ channel, sales, range, today, isForDirector }: PeriodAnalysisProps) {
  const [monthA = periodStart('month', today), setMonthA] = useState<DayKey>()
  const [monthB = previousMonth(periodStart('month', today)), setMonthB] = useState<DayKey>()
  const branchNames = useBranchNames()
  const figures = computePeriodFigures(sales, range, branchNames)
  const { total, series, average, shares, weekdays, latest } = figures
  const months = compareMonths(sales, monthA, monthB)
  const remarks = describeFigures(figures, months, today)

  return (
    <>
      <PeriodTotal total={total} color={channel.shade} />
      <ChartCard
        title="Savdo trendi"
        detail={`O'rtacha: ${formatShortAmount(average)}`}
        empty={series.length === 0 && "Tanlangan davrda ma'lumot yo'q"}
      >
        <LineChart
          isFilled
          labels={series.map(({ label }) => label)}
          series={[{ name: channel.shortLabel, values: series.map(({ value }) => value), color: channel.color }]}
          formatAxis={formatShortAmount}
          formatValue={fmtSom}
        />
      </ChartCard>
      <MonthComparisonCard months={months} onMonthA={setMonthA} onMonthB={setMonthB} color={channel.color} />
      {shares.length > 0 && (
        <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
          {isForDirector && (
            <>
              <BranchFlowMap shares={shares} color={channel.color} />
              <TopBranches shares={shares} />
            </>
          )}
          <ChartCard title="Filiallar ulushi">
            <DonutChart
              slices={shares
                .slice(0, SHARE_COLORS.length)
                .map((share, index) => ({ name: share.name, value: share.total, color: SHARE_COLORS[index] }))}
              total={sumMoney(shares.map((share) => share.total))}
              formatValue={fmtSom}
            >
              Tushum
            </DonutChart>
          </ChartCard>
          <ChartCard title="Hafta kunlari faolligi">
            <BarChart
              labels={WEEKDAYS}
              series={[{ name: 'Tushum', values: weekdays, color: channel.color }]}
              formatAxis={formatShortAmount}
              formatValue={fmtSom}
            />
          </ChartCard>
        </div>
      )}
      <LatestEntries entries={latest} branchNames={branchNames} channel={channel} />
      <ChartCard title="AI tahlil" empty={remarks.length === 0 && "Tahlil uchun yetarli ma'lumot yo'q."}>
        <ul className="grid gap-2">
          {remarks.map((remark) => (
            <li key={remark}>{remark}</li>
          ))}
        </ul>
      </ChartCard>
    </>
  )
}

/** On its own, because it is drawn anew for every step of the running figure. */
function PeriodTotal({ total, color }: { total: number; color: string }) {
  const shown = useAnimatedNumber(Math.round(total))
  return (
    <Card className="flex flex-wrap items-center gap-x-3">
      <span>Davr jami</span>
      <span className="min-w-0 flex-1 basis-40 text-right" style={{ color }}>
        <Figure value={shown} />
      </span>
    </Card>
  )
}
