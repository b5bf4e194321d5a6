import { type QueryClient, useQuery } from '@tanstack/react-query'
import type { DateRange } from '#/core/days'
import { type BranchLite, branchesQuery } from '#/core/query/referenceData'
import { fetchAvgUstama } from '#/sales/useAvgUstama'
import { ustamaMarginRate } from '#/sales/ustama'
import { fetchExpenses, fetchMotivationPayouts, fetchSales, fetchSrogSales, fetchSupplierRows } from '../periodRows'
import {
  computeBranchFinance,
  computeDashboardTotals,
  computeFinanceTrend,
  computePaymentMix,
  type FinancePeriodData,
  movementsOf,
} from './dashboardFigures'
import { type FinanceFilter, previousEqualPeriod } from './financeFilter'

const currentBranches = (branches: BranchLite[]) => branches.filter(({ archived_at }) => !archived_at)

/** Those that the director can choose from, also the inactive ones. */
export const useCurrentBranches = (): BranchLite[] => useQuery({ ...branchesQuery, select: currentBranches }).data ?? []

export const useFinanceDashboard = (filter: FinanceFilter) =>
  useQuery({ queryKey: ['finance-dashboard', filter], queryFn: ({ client }) => fetchFinanceDashboard(client, filter) })

async function fetchFinanceData(days: DateRange, branchIds: readonly string[]): Promise<FinancePeriodData> {
  const scope = { ...days, branchIds }
  const [sales, expenses, supplier, motiv, srog] = await Promise.all([
    fetchSales(scope),
    fetchExpenses(scope),
    fetchSupplierRows(scope),
    fetchMotivationPayouts(scope),
    fetchSrogSales(scope),
  ])
  return { sales, expenses, supplier, motiv, srog }
}

async function fetchFinanceDashboard(client: QueryClient, { startDate, endDate, branchIds }: FinanceFilter) {
  const days = { from: startDate, to: endDate }
  const before = previousEqualPeriod(days)
  // Two branches or more take the markup of all.
  const ustamaBranch = branchIds.length === 1 ? branchIds[0] : null
  const [current, previous, ustama, previousUstama, { branches, marginRates }] = await Promise.all([
    fetchFinanceData(days, branchIds),
    fetchFinanceData(before, branchIds),
    fetchAvgUstama(days.from, days.to, ustamaBranch),
    fetchAvgUstama(before.from, before.to, ustamaBranch),
    fetchMarginRates(client, days),
  ])
  const movements = movementsOf(current)
  return {
    current: computeDashboardTotals(current, ustama),
    previous: computeDashboardTotals(previous, previousUstama),
    paymentMix: computePaymentMix(current.sales),
    trend: computeFinanceTrend(movements, days, ustamaMarginRate(ustama)),
    branches: computeBranchFinance(movements, branches, (id) => marginRates.get(id) ?? ustamaMarginRate(ustama)),
  }
}

/** The dashboard's own query tries again: the read of the branches within it must not do so as well. */
async function fetchMarginRates(client: QueryClient, { from, to }: DateRange) {
  const branches = currentBranches(await client.fetchQuery({ ...branchesQuery, staleTime: 0, retry: false }))
  const rates = branches.map(async ({ id }) => [id, ustamaMarginRate(await fetchAvgUstama(from, to, id))] as const)
  return { branches, marginRates: new Map(await Promise.all(rates)) }
}
