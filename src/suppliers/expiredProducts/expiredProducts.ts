import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'

/** What a branch lost in one month. */
export type ExpiredMonth = Pick<Database['public']['Tables']['expired_products']['Row'], 'branch_id' | 'year' | 'month' | 'amount'>

export const ALL = 'all'

/** Of one year, or of all. */
export const expiredProductsQuery = (year: string) =>
  queryOptions({
    queryKey: ['expired-products', year],
    queryFn: async () => {
      const all = backendClient.from('expired_products').select('*')
      const rows = year === ALL ? all : all.eq('year', Number(year))
      return (await rows.order('year').order('month').throwOnError()).data
    },
  })

export const EXPIRED_MONTH_SHORT_NAMES = ['Yan', 'Fev', 'Mar', 'Apr', 'May', 'Iyn', 'Iyl', 'Avg', 'Sen', 'Okt', 'Noy', 'Dek']

const MONTHS = EXPIRED_MONTH_SHORT_NAMES.map((_, index) => index + 1)

/** The loss of each month, January first. */
export const lossByMonth = (rows: readonly ExpiredMonth[]): number[] =>
  MONTHS.map((month) => sumMoney(rows.filter((row) => row.month === month).map(({ amount }) => amount)))

type BranchLoss = { branchId: string; amount: number; share: number }

/** The largest loss first; shares in percent. */
export function lossByBranch(rows: readonly ExpiredMonth[]): BranchLoss[] {
  const total = sumMoney(rows.map(({ amount }) => amount))
  return [...groupBy(rows, (row) => row.branch_id)]
    .map(([branchId, own]) => ({ branchId, amount: sumMoney(own.map(({ amount }) => amount)) }))
    .map((loss) => ({ ...loss, share: total && (loss.amount / total) * 100 }))
    .sort((one, other) => other.amount - one.amount)
}

/** The months up to today that branches have not entered, by branch; those that have entered all are left out. */
export function missingExpiredMonths<Branch extends { id: string }>(
  rows: readonly ExpiredMonth[],
  branches: readonly Branch[],
  year: number,
  today: DayKey,
): { branch: Branch; months: number[] }[] {
  const lastMonth = year === Number(today.slice(0, 4)) ? Number(today.slice(5, 7)) : 12
  return branches
    .map((branch) => {
      const entered = new Set(rows.filter((row) => row.branch_id === branch.id && row.year === year).map(({ month }) => month))
      return { branch, months: MONTHS.filter((month) => month <= lastMonth && !entered.has(month)) }
    })
    .filter(({ months }) => months.length > 0)
}
