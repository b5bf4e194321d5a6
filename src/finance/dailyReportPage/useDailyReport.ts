import { useQuery } from '@tanstack/react-query'
import type { DayKey } from '#/core/days'
import { joinReads } from '#/core/query/joinReads'
import { queryKeys } from '#/core/query/queryKeys'
import { useBranches, useProfilesLite } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useCustomerReturns } from '#/sales/customerReturns'
import { handOverOfDayQuery, useCashLedger, useCashLedgerLive } from '#/sales/useCashLedger'
import { findReferences } from './dailyReport'
import { clientDebtsQuery, daySalesQuery, detailsQuery, directorLoansQuery, externalPaymentsQuery } from './reportQueries'

export type ReportReads = ReturnType<typeof useDailyReport>['reads']

/** All that is known of a branch's day. Each section of the report shows what it needs; `all` is there for what needs everything. */
export function useDailyReport(branchId: string, day: DayKey) {
  const enabled = branchId !== ''
  const ledger = useCashLedger({ branchId, from: day, to: day }, enabled)
  const isRead = enabled && ledger.data !== undefined
  const references = findReferences(ledger.data ?? [])
  const reads = {
    ledger,
    handOver: useQuery({ ...handOverOfDayQuery(branchId, day), enabled }),
    sales: useQuery({ ...daySalesQuery(branchId, day), enabled }),
    returns: useCustomerReturns(branchId, day),
    details: useQuery({ ...detailsQuery(branchId, day, references), enabled: isRead }),
    external: useQuery({ ...externalPaymentsQuery(branchId, day), enabled }),
    directorLoans: useQuery({ ...directorLoansQuery(branchId, day), enabled }),
    clientDebts: useQuery({ ...clientDebtsQuery(branchId, day, references), enabled: isRead }),
    staff: useProfilesLite({ includeArchived: true }),
    branches: useBranches({ includeInactive: true }),
  }
  useReportFeeds()
  return { reads, all: joinReads(reads) }
}

const [sales, details, ledger, balances, returns] = [
  queryKeys.dailyReportSales(),
  queryKeys.dailyReportDetails(),
  queryKeys.cashLedger(),
  queryKeys.cashLedgerBalances(),
  queryKeys.customerReturns(),
]

function useReportFeeds() {
  useCashLedgerLive()
  useRealtimeTable('sales', [sales, details, ledger, balances])
  useRealtimeTable('expenses', [details])
  useRealtimeTable('customer_returns', [returns, ledger, balances])
  useRealtimeTable('supplier_transactions', [details])
  useRealtimeTable('client_debt_payments', [details])
  useRealtimeTable('client_debts', [details])
  useRealtimeTable('employee_loans', [details, ledger, balances])
}
