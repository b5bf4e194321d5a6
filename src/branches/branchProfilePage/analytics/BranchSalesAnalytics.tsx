import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { joinReads } from '#/core/query/joinReads'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Loaded } from '#/core/ui/Loaded'
import { useToday } from '#/core/useToday'
import { useAvgUstama } from '#/sales/useAvgUstama'
import { branchReportQuery, branchSalesQuery } from '../profileQueries'
import { AnalyticsHeader } from './AnalyticsHeader'
import { AnalyticsPanels } from './AnalyticsPanels'
import { AutoInsights } from './AutoInsights'
import { computeBranchAnalytics, earnedIn } from './branchAnalytics'
import { CompareDeltaCards } from './CompareDeltaCards'
import { ComparePanel } from './ComparePanel'
import { type ComparedPeriods, comparePeriodLabel, comparePeriodRange, comparePresets, loadRange } from './comparePeriods'

/** One period of the branch against another. */
export function BranchSalesAnalytics({ branchId }: { branchId: string }) {
  const today = useToday()
  const [periods, setPeriods] = useState<ComparedPeriods>(() => comparePresets()[0])
  const range = loadRange(periods, today)
  const sales = useQuery(branchSalesQuery(branchId, range))
  const report = useQuery(branchReportQuery(branchId, range))
  useRealtimeTable('sales', [branchSalesQuery(branchId, range).queryKey, branchReportQuery(branchId, range).queryKey])
  const [a, b] = [comparePeriodRange(periods.a), comparePeriodRange(periods.b)]
  const ustamaOfA = useAvgUstama(a.from, a.to, branchId)
  const ustamaOfB = useAvgUstama(b.from, b.to, branchId)
  const labels = { a: comparePeriodLabel(periods.a), b: comparePeriodLabel(periods.b) }
  return (
    <>
      <ComparePanel periods={periods} onChange={setPeriods} />
      <Loaded query={joinReads({ sales, report })} waiting={<CardSkeletons heights={['h-44', 'h-44', 'h-44']} />}>
        {(read) => {
          const earned = { a: earnedIn(read.report, a, ustamaOfA), b: earnedIn(read.report, b, ustamaOfB) }
          const metrics = computeBranchAnalytics(read.sales, earned, a, b, today)
          return (
            <>
              <AnalyticsHeader metrics={metrics} labels={labels} />
              <CompareDeltaCards metrics={metrics} />
              <AnalyticsPanels metrics={metrics} labels={labels} />
              <AutoInsights metrics={metrics} labels={labels} />
            </>
          )
        }}
      </Loaded>
    </>
  )
}
