import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange, DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { dayBounds } from '#/core/tashkent'
import { fetchListedExpenses, fetchRowsBesideExpenses, fetchSuppliers } from '#/finance/periodRows'
import { fetchSupplierTxTotals } from '#/suppliers/supplierTxTotals'
import type { DirectorPeriod, SupplierDebtBase } from '../directorAnalysis'

/** A branch, or all of them. */
export type BranchChoice = string

export const ALL_BRANCHES: BranchChoice = 'all'

const PAGES = { pageSize: 1000 }

const readAttendance = (days: DateRange, branch: BranchChoice) =>
  fetchAllPages((first, last) => {
    const scope = { _from: days.from, _to: days.to, _branch: branch === ALL_BRANCHES ? null : branch }
    return backendClient.rpc('attendance_totals', scope).order('branch_id').order('user_id').order('status').range(first, last)
  }, PAGES)

const readLoans = (days: DateRange, branch: BranchChoice) =>
  fetchAllPages((first, last) => {
    const { from, to } = dayBounds(days.from, days.to)
    const all = backendClient.from('employee_loans').select('miqdor').eq('is_deleted', false)
    const loans = branch === ALL_BRANCHES ? all : all.eq('branch_id', branch)
    // An ordinary loan has no source at all, which no comparison finds.
    const given = loans.or('debt_source.is.null,debt_source.neq.initial').gte('created_at', from).lte('created_at', to)
    return given.order('id').range(first, last)
  }, PAGES)

const scopeOf = (days: DateRange, branch: BranchChoice) => ({ ...days, branchIds: branch === ALL_BRANCHES ? [] : [branch] })

async function fetchPeriod(days: DateRange, branch: BranchChoice): Promise<Omit<DirectorPeriod, 'expenses'>> {
  const [rows, attendance, loans] = await Promise.all([
    fetchRowsBesideExpenses(scopeOf(days, branch)),
    readAttendance(days, branch),
    readLoans(days, branch),
  ])
  return { ...rows, attendance, loans }
}

/** Today is kept on the device: the next start has its alerts at once. */
const metaOf = ({ from }: DateRange, branch: BranchChoice, today: DayKey) => ({ isKept: from === today && branch === ALL_BRANCHES })

/** What the detailed analysis is made of, but for the expenses. */
export const directorPeriodQuery = ({ from, to }: DateRange, branch: BranchChoice, today: DayKey) =>
  queryOptions({
    queryKey: queryKeys.dashboard('period', { from, to, branch }),
    queryFn: () => fetchPeriod({ from, to }, branch),
    meta: metaOf({ from, to }, branch, today),
  })

/** The home shows those of today at once, and the analysis needs them too. */
export const periodExpensesQuery = ({ from, to }: DateRange, branch: BranchChoice, today: DayKey) =>
  queryOptions({
    queryKey: queryKeys.dashboard('expenses', { from, to, branch }),
    queryFn: () => fetchListedExpenses(scopeOf({ from, to }, branch)),
    meta: metaOf({ from, to }, branch, today),
  })

/** What the period has left in the second cash, as the daily reports of its days say. */
export const secondCashLeftQuery = ({ from, to }: DateRange, branch: BranchChoice) =>
  queryOptions({
    queryKey: queryKeys.cashLedger('left', from, to, branch),
    queryFn: async () => {
      const scope = { _from: from, _to: to, _branch_id: branch === ALL_BRANCHES ? null : branch }
      return (await backendClient.rpc('ikkinchi_kassa_qoldigi', scope).throwOnError()).data
    },
  })

export const supplierDebtBaseQuery = queryOptions({
  queryKey: queryKeys.dashboard('supplierDebtBase', {}),
  queryFn: async (): Promise<SupplierDebtBase> => {
    const [suppliers, allTx] = await Promise.all([fetchSuppliers(), fetchSupplierTxTotals()])
    return { suppliers: suppliers.filter(({ archived_at }) => !archived_at), allTx }
  },
})
