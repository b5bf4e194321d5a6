import { type DateRange, daysBetween } from '#/core/days'
import { sumMoney } from '#/core/money'
import type { SaleValues } from '#/sales/saleFields'
import { DEFAULT_USTAMA } from '#/sales/ustama'
import { computeFinanceTotals, type FinanceRows, type FinanceTotals, splitRows } from '../financeTotals'
import { FINANCE_PAYMENT_TYPES } from './financeFilter'

export type DashboardTotals = ReturnType<typeof computeDashboardTotals>
export type PaymentMixEntry = ReturnType<typeof computePaymentMix>[number]
export type TrendBucket = ReturnType<typeof computeFinanceTrend>[number]
export type BranchFinanceRow = ReturnType<typeof computeBranchFinance>[number]

export function computeDashboardTotals(rows: FinanceRows, ustama = DEFAULT_USTAMA) {
  const totals = computeFinanceTotals(rows, ustama)
  const { turnover, netProfit, daromad, uygaPul, qoraKassa } = totals
  return {
    ...mainFigures(totals),
    marginPct: turnover > 0 ? (netProfit / turnover) * 100 : 0,
    ustama,
    goodsIncoming: sumMoney(rows.supplierRows.filter(({ tur }) => tur === 'qarz').map(({ miqdor }) => miqdor)),
    salesTotal: sumMoney([daromad, uygaPul, qoraKassa]),
  }
}

const mainFigures = ({ turnover, grossProfit, realExpense, netProfit }: FinanceTotals) => ({
  turnover,
  grossProfit,
  expense: realExpense,
  netProfit,
})

export function computePaymentMix(sales: readonly SaleValues[]) {
  return FINANCE_PAYMENT_TYPES.map(({ value: type, label }) => ({ type, label, amount: sumMoney(sales.map((sale) => sale[type])) }))
}

/** How much of a day's key names a point: the day, from 63 days on the month, from 401 days on the year. */
function bucketLength({ from, to }: DateRange): number {
  const days = daysBetween(from, to) + 1
  if (days > 400) return 'YYYY'.length
  return days > 62 ? 'YYYY-MM'.length : 'YYYY-MM-DD'.length
}

/** One point for each day, month or year that has records, the oldest first. */
export function computeFinanceTrend(rows: FinanceRows, days: DateRange, ustama?: number) {
  const length = bucketLength(days)
  const buckets = splitRows(rows, ({ sana }) => sana.slice(0, length))
  return [...buckets]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([bucket, ofBucket]) => {
      const named = length === 'YYYY-MM-DD'.length ? bucket.slice('YYYY-'.length) : bucket
      return { bucket, label: named.split('-').reverse().join('.'), ...mainFigures(computeFinanceTotals(ofBucket, ustama)) }
    })
}

const NO_BRANCH = 'none'

/** The branches that took in, spent or gave back anything, the highest turnover first. */
export function computeBranchFinance(
  rows: FinanceRows,
  branches: readonly { id: string; nom: string }[],
  ustamaOf: (branchId: string) => number | undefined = () => undefined,
) {
  const names = new Map(branches.map(({ id, nom }) => [id, nom]))
  const figures = [...splitRows(rows, ({ branch_id }) => branch_id ?? NO_BRANCH)]
    .map(([id, ofBranch]) => ({ id, name: names.get(id) ?? '—', ...mainFigures(computeFinanceTotals(ofBranch, ustamaOf(id))) }))
    .filter(({ turnover, netProfit }) => turnover !== 0 || netProfit !== 0)
  const total = sumMoney(figures.map(({ turnover }) => turnover))
  return figures.map((row) => ({ ...row, sharePct: total > 0 ? (row.turnover / total) * 100 : 0 })).sort((a, b) => b.turnover - a.turnover)
}
