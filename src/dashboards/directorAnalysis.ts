import type { Database } from '#/core/backend/database'
import { addDays, type DateRange, type DayKey, formatYmd, parseYmd, periodStart, yearAgo } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { isApplicant } from '#/core/session/staffScope'
import { type ExpenseInput, financeTotals, isRealExpense, paidBeforeCutover } from '#/finance/financeCategories'
import type { SaleValues } from '#/sales/saleFields'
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
type AttendanceRow = OfBranch<Pick<Tables['attendance']['Row'], 'status' | 'user_id'>>

/** Of all branches or of one. */
export type DirectorPeriod = {
  sales: readonly OfBranch<SaleValues & { sana: DayKey }>[]
  expenses: readonly OfBranch<ExpenseInput & { sana: DayKey; sabab: string | null }>[]
  attendance: readonly AttendanceRow[]
  /** What was paid to distributors. */
  supplierPayments: readonly OfBranch<{ sana: DayKey; miqdor: number }>[]
  /** What was lent to employees, without the debts with which they began. */
  loans: readonly { miqdor: number }[]
  motivationPayouts: readonly OfBranch<{ sana: DayKey; amount: number }>[]
  srogSales: readonly OfBranch<{ sana: DayKey; amount: number }>[]
}

function totalsOf({ sales, expenses, loans, motivationPayouts, srogSales, ...rows }: DirectorPeriod, ustama: number, secondCash?: number) {
  const supplierPayments = rows.supplierPayments.map(({ sana, miqdor }) => ({ sana, amount: miqdor }))
  const sumOf = (paid: readonly { amount: number }[]) => sumMoney(paid.map(({ amount }) => amount))
  return financeTotals({
    sales,
    expenses,
    supplierPayments: sumOf(supplierPayments),
    loans: sumMoney(loans.map(({ miqdor }) => miqdor)),
    motivationPayouts: sumOf(motivationPayouts),
    quickSales: sumOf(srogSales),
    addedBack: paidBeforeCutover({ sales, expenses, others: [...supplierPayments, ...motivationPayouts, ...srogSales] }),
    secondCash,
    ustama,
  })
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
  const { sales, attendance } = period
  const sums = totalsOf(period, ustama, secondCash)
  const withStatus = (status: string) => attendance.filter((visit) => visit.status === status).length
  return {
    naxt: sumMoney(sales.map((sale) => sale.naxt)),
    humo: sumMoney(sales.map((sale) => sale.humo)),
    uzkard: sumMoney(sales.map((sale) => sale.uzkard)),
    click: sumMoney(sales.map((sale) => sale.click)),
    qoraKassa: sums.qoraKassa,
    uygaPul: sums.uygaPul,
    daromad: secondCash === undefined ? undefined : sums.daromad,
    xarajat: sums.realExpense,
    supplierPayments: sums.supplierPayment,
    doctorBonus: sums.doctorBonus,
    loan: sums.loan,
    salary: sums.salary,
    jamiSavdo: sums.turnover,
    sofFoyda: sums.netProfit,
    ...(debtBase ? sumSupplierDebt(debtBase) : { totalDebt: undefined, topDebtor: undefined }),
    total: attendance.length,
    normal: withStatus('normal'),
    outsideArea: withStatus('auto_checkout'),
    gpsFailed: withStatus('gps_error'),
    uniqueWorkers: new Set(attendance.map(({ user_id }) => user_id)).size,
  }
}

export type BranchComparisonRow = ReturnType<typeof computeBranchRow>

type Staff = readonly { branch_id: string | null; status?: string }[]

/** One branch by the same rules. The markup is that of the whole selection. */
export function computeBranchRow({ id, nom }: { id: string; nom: string }, period: DirectorPeriod, staff: Staff, ustama: number) {
  const own = <Row extends { branch_id: string | null }>(rows: readonly Row[]) => rows.filter(({ branch_id }) => branch_id === id)
  const sums = totalsOf(
    {
      sales: own(period.sales),
      expenses: own(period.expenses),
      attendance: [],
      supplierPayments: own(period.supplierPayments),
      loans: [],
      motivationPayouts: own(period.motivationPayouts),
      srogSales: own(period.srogSales),
    },
    ustama,
  )
  const visits = own(period.attendance)
  const employeeCount = own(staff).filter(({ status }) => !isApplicant(status)).length
  const income = sumMoney([sums.income, -sums.surplus])
  return {
    branchId: id,
    branchName: nom,
    income,
    expense: sums.realExpense,
    profit: sums.netProfit,
    turnover: sums.turnover,
    employeeCount,
    salesPerEmployee: employeeCount > 0 ? Math.round(income / employeeCount) : 0,
    attendanceCount: new Set(visits.map(({ user_id }) => user_id)).size,
    lateCount: visits.filter(({ status }) => status === 'kechikdi').length,
  }
}

/** All branches, the highest income first. */
export function compareBranches(
  branches: readonly { id: string; nom: string }[],
  period: DirectorPeriod,
  staff: Staff,
  ustama: number,
): BranchComparisonRow[] {
  return branches.map((branch) => computeBranchRow(branch, period, staff, ustama)).sort((a, b) => b.income - a.income)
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
