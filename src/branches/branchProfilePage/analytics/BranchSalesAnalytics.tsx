import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { joinReads } from '#/core/query/joinReads'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { Loaded } from '#/core/ui/Loaded'
import { useToday } from '#/core/useToday'
import { branchExpensesQuery, branchSalesQuery } from '../profileQueries'
import { AnalyticsHeader } from './AnalyticsHeader'
import { AnalyticsPanels } from './AnalyticsPanels'
import { AutoInsights } from './AutoInsights'
import { computeBranchAnalytics } from './branchAnalytics'
import { CompareDeltaCards } from './CompareDeltaCards'
import { ComparePanel } from './ComparePanel'
import { type ComparedPeriods, comparePeriodLabel, comparePeriodRange, comparePresets, loadRange } from './comparePeriods'

/** One period of the branch against another. */
export function BranchSalesAnalytics({ branchId }: { branchId: string }) {
  const today = useToday()
  const [periods, setPeriods] = useState<ComparedPeriods>(() => comparePresets()[0])
  const range = loadRange(periods, today)
  const sales = useQuery(branchSalesQuery(branchId, range))
  const expenses = useQuery(branchExpensesQuery(branchId, range))
  useRealtimeTable('sales', [branchSalesQuery(branchId, range).queryKey])
  const labels = { a: comparePeriodLabel(periods.a), b: comparePeriodLabel(periods.b) }
  return (
    <>
      <ComparePanel periods={periods} onChange={setPeriods} />
      <Loaded query={joinReads({ sales, expenses })} waiting={<CardSkeletons heights={['h-44', 'h-44', 'h-44']} />}>
        {(read) => {
          const [a, b] = [comparePeriodRange(periods.a), comparePeriodRange(periods.b)]
          const metrics = computeBranchAnalytics(read.sales, read.expenses, a, b, today)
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
