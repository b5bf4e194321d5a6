import { type QueryClient, useQuery } from '@tanstack/react-query'
import type { DateRange } from '#/core/days'
import { type BranchLite, branchesQuery } from '#/core/query/referenceData'
import { fetchAvgUstama, fetchMarkups } from '#/sales/useAvgUstama'
import { fetchReportRows } from '../periodRows'
import { computeBranchFinance, computeDashboardTotals, computeFinanceTrend, computePaymentMix } from './dashboardFigures'
import { type FinanceFilter, previousEqualPeriod } from './financeFilter'

const currentBranches = (branches: BranchLite[]) => branches.filter(({ archived_at }) => !archived_at)

/** Those that the director can choose from, also the inactive ones. */
export const useCurrentBranches = (): BranchLite[] => useQuery({ ...branchesQuery, select: currentBranches }).data ?? []

export const useFinanceDashboard = (filter: FinanceFilter) =>
  useQuery({ queryKey: ['finance-dashboard', filter], queryFn: ({ client }) => fetchFinanceDashboard(client, filter) })

async function fetchFinanceDashboard(client: QueryClient, { startDate, endDate, branchIds }: FinanceFilter) {
  const days = { from: startDate, to: endDate }
  const before = previousEqualPeriod(days)
  // Two branches or more take the markup of all.
  const ustamaBranch = branchIds.length === 1 ? branchIds[0] : null
  const [current, previous, ustama, previousUstama, { branches, markups }] = await Promise.all([
    fetchReportRows({ ...days, branchIds }),
    fetchReportRows({ ...before, branchIds }),
    fetchAvgUstama(days.from, days.to, ustamaBranch),
    fetchAvgUstama(before.from, before.to, ustamaBranch),
    fetchBranches(client, days),
  ])
  return {
    current: computeDashboardTotals(current, ustama),
    previous: computeDashboardTotals(previous, previousUstama),
    paymentMix: computePaymentMix(current.sales),
    trend: computeFinanceTrend(current, days, ustama),
    branches: computeBranchFinance(current, branches, (id) => markups.get(id) ?? ustama),
  }
}

/** The dashboard's own query tries again: the read of the branches within it must not do so as well. */
async function fetchBranches(client: QueryClient, { from, to }: DateRange) {
  const branches = await client.fetchQuery({ ...branchesQuery, staleTime: 0, retry: false })
  const ids = branches.map(({ id }) => id)
  return { branches, markups: await fetchMarkups(from, to, ids) }
}
