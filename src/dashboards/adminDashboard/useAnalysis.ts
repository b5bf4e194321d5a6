import { useQuery } from '@tanstack/react-query'
import { useMemo, useState } from 'react'
import type { DayKey } from '#/core/days'
import { useBranches, useProfilesLite } from '#/core/query/referenceData'
import { useLastShown } from '#/core/ui/useLastShown'
import { fetchMarkups, useKnownUstama } from '#/sales/useAvgUstama'
import { type AnalysisPreset, analysisPeriodRange, compareBranches, computeDirectorTotals, groupRealExpenses } from '../directorAnalysis'
import {
  ALL_BRANCHES,
  type BranchChoice,
  directorPeriodQuery,
  periodExpensesQuery,
  secondCashLeftQuery,
  supplierDebtBaseQuery,
} from './directorPeriodQuery'

export type Analysis = ReturnType<typeof useAnalysis>

/**
 * The detailed figures of a period and a branch. The alerts need them while the analysis is closed; what only the open one shows is read
 * when it opens. The figures of the last choice stay until the next ones are there, but never past midnight.
 */
export function useAnalysis(today: DayKey, isOpen: boolean, isTime: boolean) {
  const [preset, setPreset] = useState<AnalysisPreset>('today')
  const [customDay, setCustomDay] = useState<DayKey>()
  const [branch, setBranch] = useState<BranchChoice>(ALL_BRANCHES)
  const { from, to } = analysisPeriodRange(preset, today, customDay)

  const period = useQuery({ ...directorPeriodQuery({ from, to }, branch, today), enabled: isTime })
  const expenses = useQuery(periodExpensesQuery({ from, to }, branch, today))
  const ustama = useKnownUstama(from, to, branch === ALL_BRANCHES ? null : branch)
  const debtBase = useQuery({ ...supplierDebtBaseQuery, enabled: isOpen })
  const secondCash = useQuery({ ...secondCashLeftQuery({ from, to }, branch), enabled: isOpen })
  const branches = useBranches()
  const staff = useProfilesLite()

  const ids = branches.data?.map(({ id }) => id)
  const markups = useQuery({
    queryKey: ['branch-markups', from, to, ids],
    queryFn: () => fetchMarkups(from, to, ids ?? []),
    enabled: isOpen && ids !== undefined,
  })

  // Compared by identity: rows, markups and days are only shown together.
  const isRead = ustama !== undefined && !markups.isLoading
  const read = useMemo(() => {
    if (!period.data || !expenses.data || !isRead) return undefined
    return { today, days: { from, to }, period: { ...period.data, expenses: expenses.data }, ustama, markups: markups.data }
  }, [today, from, to, period.data, expenses.data, isRead, ustama, markups.data])
  const last = useLastShown(read)
  const shown = read ?? (period.isError || expenses.isError || last?.today !== today ? undefined : last)
  // Taken out first: a query is another object whenever the home renders, and all sums below would be made again.
  const [debts, cashLeft, openBranches, colleagues] = [debtBase.data, secondCash.data, branches.data, staff.data]
  const missing = [period, expenses, debtBase, secondCash, branches, staff].filter((one) => one.isError && one.data === undefined)

  return {
    preset,
    customDay,
    branch,
    branches: openBranches ?? [],
    choosePreset: setPreset,
    chooseDay(day: DayKey) {
      setCustomDay(day)
      setPreset('custom')
    },
    chooseBranch: setBranch,
    /** The days that the figures belong to. */
    days: shown?.days,
    /** They are not those of the chosen period and branch yet. */
    isOfLastChoice: shown !== read,
    sales: shown?.period.sales,
    totals: shown && computeDirectorTotals(shown.period, debts, read && cashLeft, shown.ustama),
    ustama: shown?.ustama,
    rows: shown?.markups && openBranches && colleagues && compareBranches(openBranches, shown.period, colleagues, shown.markups),
    expenseGroups: shown && groupRealExpenses(shown.period.expenses),
    /** All figures of the present choice are there. */
    isComplete: Boolean(read && debts && cashLeft !== undefined && openBranches && colleagues),
    hasFailed: missing.length > 0,
    isFetching: missing.some((one) => one.isFetching),
    retry() {
      for (const one of missing) void one.refetch()
    },
    refetch() {
      void period.refetch()
      void expenses.refetch({ cancelRefetch: false }) // the home may be at it
      void debtBase.refetch()
    },
  }
}
