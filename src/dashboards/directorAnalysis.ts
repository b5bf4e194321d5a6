import type { Database } from '#/core/backend/database'
import { addDays, type DateRange, type DayKey, formatYmd, parseYmd, periodStart, yearAgo } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { isApplicant } from '#/core/session/staffScope'
import { isRealExpense } from '#/finance/financeCategories'
import { computeFinanceTotals, type FinanceRows, NO_ROWS, splitRows } from '#/finance/financeTotals'
import { type SupplierTxTotalRow, supplierBalances } from '#/suppliers/supplierDebt'

/* The director's detailed analysis of a period, of all branches or of one. */

export const ANALYSIS_PRESETS = [
  { value: 'today', label: 'Bugun' },
  { value: 'yesterday', label: 'Kecha' },
  { value: 'week', label: 'Hafta' },
  { value: 'month', label: 'Oy' },
  { value: 'year', label: 'Yil' },
] as const

export type AnalysisPreset = (typeof ANALYSIS_PRESETS)[number]['value'] | 'custom'

/** Both days count. A month reaches to its end, past today. */
export function analysisPeriodRange(preset: AnalysisPreset, today: DayKey, customDay: DayKey = today): DateRange {
  const date = parseYmd(today)
  switch (preset) {
    case 'today':
      return { from: today, to: today }
    case 'yesterday':
      return { from: addDays(today, -1), to: addDays(today, -1) }
    case 'week':
      return { from: addDays(today, -6), to: today }
    case 'month':
      return { from: periodStart('month', today), to: formatYmd(new Date(date.getFullYear(), date.getMonth() + 1, 0)) }
    case 'year':
      return { from: formatYmd(yearAgo(date)), to: today }
    case 'custom':
      return { from: customDay, to: customDay }
  }
}

type Tables = Database['public']['Tables']
type OfBranch<Row> = Row & { branch_id: string | null }
/** How often somebody came to a branch in a way, and on how many days late. */
type AttendanceTotal = OfBranch<Pick<Tables['attendance']['Row'], 'status' | 'user_id'>> & { visits: number; late: number }

/** Of all branches or of one. */
export type DirectorPeriod = Omit<FinanceRows, 'expenses'> & {
  expenses: readonly (FinanceRows['expenses'][number] & { sabab: string | null })[]
  attendance: readonly AttendanceTotal[]
  /** What was lent to employees, without the debts with which they began. */
  loans: readonly { miqdor: number }[]
}

type SupplierRow = Pick<Tables['suppliers']['Row'], 'id' | 'nom' | 'initial_debt' | 'supplier_type'>
export type SupplierDebtBase = { suppliers: readonly SupplierRow[]; allTx: readonly SupplierTxTotalRow[] }

/** "Jami qolgan qarz", and to whom the business owes most. A register of goods alone carries no debt. */
export function sumSupplierDebt({ suppliers, allTx }: SupplierDebtBase) {
  const debtors = suppliers.filter(({ supplier_type }) => supplier_type === 'expense_based')
  const balances = supplierBalances(debtors, allTx)
  const debts = debtors.map(({ id, nom }) => ({ nom, debt: balances.get(id)?.debt ?? 0 }))
  return {
    totalDebt: sumMoney(debts.map(({ debt }) => debt)),
    topDebtor: debts.reduce<(typeof debts)[number] | undefined>((top, one) => (top && top.debt >= one.debt ? top : one), undefined),
  }
}

export type DirectorTotals = ReturnType<typeof computeDirectorTotals>

/**
 * `secondCash` is what the period has left in the second cash. Without it, or without the distributors' ledger, the figures that need them
 * are missing: they must not read 0.
 */
export function computeDirectorTotals(
  period: DirectorPeriod,
  debtBase: SupplierDebtBase | undefined,
  secondCash: number | undefined,
  ustama: number,
) {
  const { attendance, loans } = period
  const sums = computeFinanceTotals(period, ustama)
  const visitsOf = (rows: typeof attendance) => rows.reduce((sum, { visits }) => sum + visits, 0)
  const withStatus = (status: string) => visitsOf(attendance.filter((row) => row.status === status))
  return {
    naxt: sums.naxt,
    humo: sums.humo,
    uzkard: sums.uzkard,
    click: sums.click,
    qoraKassa: sums.qoraKassa,
    uygaPul: sums.uygaPul,
    daromad: secondCash === undefined ? undefined : sumMoney([sums.daromad, secondCash]),
    xarajat: sums.realExpense,
    supplierPayments: sums.supplierPayment,
    doctorBonus: sums.doctorBonus,
    loan: sumMoney(loans.map(({ miqdor }) => miqdor)),
    salary: sums.salary,
    jamiSavdo: sums.turnover,
    sofFoyda: sums.netProfit,
    ...(debtBase ? sumSupplierDebt(debtBase) : { totalDebt: undefined, topDebtor: undefined }),
    total: visitsOf(attendance),
    normal: withStatus('normal'),
    outsideArea: withStatus('auto_checkout'),
    gpsFailed: withStatus('gps_error'),
    uniqueWorkers: new Set(attendance.map(({ user_id }) => user_id)).size,
  }
}

export type BranchComparisonRow = ReturnType<typeof compareBranches>[number]

type Staff = readonly { branch_id: string | null; status?: string }[]

/** All branches, the highest income first. Each has its own markup. */
export function compareBranches(
  branches: readonly { id: string; nom: string }[],
  period: DirectorPeriod,
  staff: Staff,
  markups: ReadonlyMap<string, number>,
) {
  const rowsOf = splitRows(period, ({ branch_id }) => branch_id ?? '')
  const compared = branches.map(({ id, nom }) => {
    const sums = computeFinanceTotals(rowsOf.get(id) ?? NO_ROWS, markups.get(id))
    const attendance = period.attendance.filter(({ branch_id }) => branch_id === id)
    const employeeCount = staff.filter(({ branch_id, status }) => branch_id === id && !isApplicant(status)).length
    return {
      branchId: id,
      branchName: nom,
      income: sums.daromad,
      expense: sums.realExpense,
      profit: sums.netProfit,
      turnover: sums.turnover,
      employeeCount,
      salesPerEmployee: employeeCount > 0 ? Math.round(sums.daromad / employeeCount) : 0,
      attendanceCount: new Set(attendance.map(({ user_id }) => user_id)).size,
      lateCount: attendance.reduce((sum, { late }) => sum + late, 0),
    }
  })
  return compared.sort((a, b) => b.income - a.income)
}

export type RealExpenseGroup = ReturnType<typeof groupRealExpenses>[number]

/** What the business cost to run, by type, the largest first. */
export function groupRealExpenses(expenses: DirectorPeriod['expenses']) {
  const real = expenses.filter(({ turi, source }) => isRealExpense(turi, source))
  return [...groupBy(real, ({ turi }) => turi || 'Boshqa')]
    .map(([category, items]) => ({
      category,
      total: sumMoney(items.map(({ miqdor }) => miqdor)),
      items: items.map(({ miqdor, sana, sabab }) => ({ miqdor, sana, sabab })),
    }))
    .sort((a, b) => b.total - a.total)
}
