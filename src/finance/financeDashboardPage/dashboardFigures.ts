import type { Database } from '#/core/backend/database'
import { type DateRange, type DayKey, daysBetween } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { SaleValues } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'
import { DEFAULT_USTAMA, ustamaMarginRate } from '#/sales/ustama'
import { classifyExpense, type ExpenseInput, isAfterCutover, paidBeforeCutover, sumExpenses } from '../financeCategories'
import { FINANCE_PAYMENT_TYPES } from './financeFilter'

/* Its own way to count: the surplus is none of it, and profits are not rounded. */

type SupplierRow = Database['public']['Tables']['supplier_transactions']['Row']
type Booked<Row> = Row & { sana: DayKey; branch_id: string | null }

export type FinancePeriodData = {
  sales: readonly Booked<SaleValues>[]
  expenses: readonly Booked<ExpenseInput>[]
  supplier: readonly Booked<Pick<SupplierRow, 'miqdor' | 'tur'> & { payment_source?: string | null }>[]
  motiv: readonly Booked<{ amount: number }>[]
  srog: readonly Booked<{ amount: number }>[]
}

export type DashboardTotals = ReturnType<typeof computeDashboardTotals>
export type PaymentMixEntry = ReturnType<typeof computePaymentMix>[number]
export type TrendBucket = ReturnType<typeof computeFinanceTrend>[number]
export type BranchFinanceRow = ReturnType<typeof computeBranchFinance>[number]

/** What the branches paid to distributors; not what the director paid himself. */
const isBranchPayment = ({ tur, payment_source }: FinancePeriodData['supplier'][number]) => tur === 'tolov' && payment_source !== 'director'
const sumOfLedger = (rows: FinancePeriodData['supplier']) => sumMoney(rows.map(({ miqdor }) => miqdor))

export function computeDashboardTotals({ sales, expenses, supplier, motiv, srog }: FinancePeriodData, ustama = DEFAULT_USTAMA) {
  const channels = salesRegisterTotal(sales)
  const uygaPul = sumMoney(sales.map((sale) => sale.uyga_pul))
  const expense = sumExpenses(expenses)('real_expense')
  const ledger = supplier.filter(isBranchPayment)
  const payments = ledger.length > 0 ? ledger : expenses.filter(({ turi, source }) => classifyExpense(turi, source) === 'supplier_payment')
  const others = [...payments.map(({ sana, miqdor }) => ({ sana, amount: miqdor })), ...motiv, ...srog]
  const turnover = sumMoney([channels, uygaPul, paidBeforeCutover({ sales, expenses, others })])
  const grossProfit = turnover * ustamaMarginRate(ustama)
  const netProfit = grossProfit - expense
  return {
    turnover,
    grossProfit,
    expense,
    netProfit,
    marginPct: turnover > 0 ? (netProfit / turnover) * 100 : 0,
    ustama,
    goodsIncoming: sumOfLedger(supplier.filter(({ tur }) => tur === 'qarz')),
    salesTotal: sumMoney([channels, uygaPul, ...sales.map((sale) => sale.qora_kassa)]),
  }
}

export function computePaymentMix(sales: readonly SaleValues[]) {
  return FINANCE_PAYMENT_TYPES.map(({ value: type, label }) => ({ type, label, amount: sumMoney(sales.map((sale) => sale[type])) }))
}

type Movement = { sana: DayKey; branch_id: string | null; turnover: number; expense: number }

/** What each record adds to trend and branches: the takings, and before the cut-over what was paid out of them. */
export function movementsOf({ sales, expenses, supplier, motiv, srog }: FinancePeriodData): Movement[] {
  const paid = [...supplier.filter(isBranchPayment).map((row) => ({ ...row, amount: row.miqdor })), ...motiv, ...srog]
  return [
    ...sales.map(({ sana, branch_id, ...sale }) => {
      const offBook = isAfterCutover(sana) ? 0 : sale.qora_kassa
      return { sana, branch_id, turnover: sumMoney([salesRegisterTotal([sale]), sale.uyga_pul, offBook]), expense: 0 }
    }),
    ...expenses.flatMap(({ sana, branch_id, turi, source, miqdor }) => {
      const kind = classifyExpense(turi, source)
      if (kind === 'ignore' || kind === 'director_expense') return []
      return { sana, branch_id, turnover: isAfterCutover(sana) ? 0 : miqdor, expense: kind === 'real_expense' ? miqdor : 0 }
    }),
    ...paid
      .filter(({ sana }) => !isAfterCutover(sana))
      .map(({ sana, branch_id, amount }) => ({ sana, branch_id, turnover: amount, expense: 0 })),
  ]
}

function sumMovements(movements: readonly Movement[], marginRate: number) {
  const turnover = sumMoney(movements.map((movement) => movement.turnover))
  const expense = sumMoney(movements.map((movement) => movement.expense))
  const grossProfit = turnover * marginRate
  return { turnover, expense, grossProfit, netProfit: grossProfit - expense }
}

/** How much of a day's key names a point: the day, from 63 days on the month, from 401 days on the year. */
function bucketLength({ from, to }: DateRange): number {
  const days = daysBetween(from, to) + 1
  if (days > 400) return 'YYYY'.length
  return days > 62 ? 'YYYY-MM'.length : 'YYYY-MM-DD'.length
}

/** One point for each day, month or year that has records, the oldest first. */
export function computeFinanceTrend(movements: readonly Movement[], days: DateRange, marginRate = ustamaMarginRate()) {
  const length = bucketLength(days)
  const buckets = groupBy(movements, ({ sana }) => sana.slice(0, length))
  return [...buckets]
    .sort(([a], [b]) => (a < b ? -1 : 1))
    .map(([bucket, ofBucket]) => {
      const named = length === 'YYYY-MM-DD'.length ? bucket.slice('YYYY-'.length) : bucket
      return { bucket, label: named.split('-').reverse().join('.'), ...sumMovements(ofBucket, marginRate) }
    })
}

const NO_BRANCH = 'none'

/** The branches that took in or spent anything, the highest turnover first. */
export function computeBranchFinance(
  movements: readonly Movement[],
  branches: readonly { id: string; nom: string }[],
  marginRateOf: (branchId: string) => number = () => ustamaMarginRate(),
) {
  const names = new Map(branches.map(({ id, nom }) => [id, nom]))
  const groups = groupBy(movements, ({ branch_id }) => branch_id ?? NO_BRANCH)
  const rows = [...groups].map(([id, ofBranch]) => ({ id, name: names.get(id) ?? '—', ...sumMovements(ofBranch, marginRateOf(id)) }))
  const total = sumMoney(rows.map(({ turnover }) => turnover))
  return rows.map((row) => ({ ...row, sharePct: total > 0 ? (row.turnover / total) * 100 : 0 })).sort((a, b) => b.turnover - a.turnover)
}
