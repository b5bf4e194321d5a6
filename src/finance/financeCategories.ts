import type { Database } from '#/core/backend/database'
import { type DayKey, formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { isEmployeeLoanExpenseType } from '#/payroll/employeeLoanAccounting'
import type { SaleValues } from '#/sales/saleFields'
import { SECOND_CASH_CUTOVER_DATE, salesRegisterTotal } from '#/sales/secondCash'
import { DEFAULT_USTAMA, ustamaProfit } from '#/sales/ustama'

type ExpenseRow = Database['public']['Tables']['expenses']['Row']
export type ExpenseInput = Pick<ExpenseRow, 'miqdor' | 'turi'> & { source?: string | null }

export type ExpenseClass = 'ignore' | 'director_expense' | 'supplier_payment' | 'doctor_bonus' | 'salary' | 'real_expense'

/** By the exact type of the expense; all others are what the business costs to run. */
const CLASS_BY_TYPE: ReadonlyMap<string, ExpenseClass> = new Map([
  ['supplier_expense', 'ignore'],
  ['supplier_payment', 'supplier_payment'],
  ['Doctor Bonus', 'doctor_bonus'],
  ['Doktor Bonus', 'doctor_bonus'],
  ['doktor_bonus', 'doctor_bonus'],
  ['Oylik', 'salary'],
  ['Xodim oyligi', 'salary'],
  ['Maosh', 'salary'],
  ['salary', 'salary'],
])

/** A loan is no expense whoever paid it, and what the director paid himself is none of the branches'. */
export function classifyExpense(type: string | null | undefined, source?: string | null): ExpenseClass {
  if (isEmployeeLoanExpenseType(type)) return 'ignore'
  if (source === 'director') return 'director_expense'
  return CLASS_BY_TYPE.get((type ?? '').trim()) ?? 'real_expense'
}

export const isRealExpense = (type: string | null | undefined, source?: string | null): boolean =>
  classifyExpense(type, source) === 'real_expense'

/** Whether lists and the home count it: neither loans and arrivals of goods, nor old rows without a type. */
export const isListedExpense = (type: string | null): boolean =>
  type !== null && type !== 'supplier_expense' && !isEmployeeLoanExpenseType(type)

/** Answers what was spent on each class. */
export function sumExpenses(expenses: readonly ExpenseInput[]): (wanted: ExpenseClass) => number {
  const byClass = groupBy(expenses, ({ turi, source }) => classifyExpense(turi, source))
  return (wanted) => sumMoney((byClass.get(wanted) ?? []).map(({ miqdor }) => miqdor))
}

export const isAfterCutover = (day?: DayKey | null): boolean => (day ?? '') >= SECOND_CASH_CUTOVER_DATE

type OfDay<Row> = Row & { sana: DayKey }

/** Beside a figure of a period that begins earlier, for what counts only until then. */
export const UNTIL_CUTOVER = `${formatDateDmy(SECOND_CASH_CUTOVER_DATE)} gacha`

/** What a pharmacy or a branch took in during a period, and what it paid out of that. */
export type PaidRows = {
  sales: readonly OfDay<SaleValues>[]
  expenses: readonly OfDay<ExpenseInput>[]
  /** To distributors and as bonuses, and the quick sales. */
  others: readonly OfDay<{ amount: number }>[]
}

/** Before the cut-over a day's takings were counted after its payments. "Jami aylanma" adds them back. */
export function paidBeforeCutover({ sales, expenses, others }: PaidRows): number {
  const earlier = <Row extends { sana: DayKey }>(rows: readonly Row[]) => rows.filter(({ sana }) => !isAfterCutover(sana))
  const expensesOf = sumExpenses(earlier(expenses))
  return sumMoney([
    ...earlier(sales).map((sale) => sale.qora_kassa),
    ...(['real_expense', 'salary', 'doctor_bonus'] as const).map(expensesOf),
    ...earlier(others).map(({ amount }) => amount),
  ])
}

/** The rows of a period, and what other ledgers say of it. */
export type FinanceInput = {
  sales: readonly SaleValues[]
  expenses: readonly ExpenseInput[]
  /** Without them the distributors' payments among the expenses count. */
  supplierPayments?: number | null
  loans?: number
  motivationPayouts?: number
  quickSales?: number
  /** What was paid out of the takings before they were counted. */
  addedBack?: number
  /** What the second cash holds takes the place of the surplus in "Daromad". */
  secondCash?: number | null
  ustama?: number
}

export type FinanceTotals = ReturnType<typeof financeTotals>

/** Turnover and profit of a period. */
export function financeTotals({ sales, expenses, addedBack, secondCash, ustama = DEFAULT_USTAMA, ...ledgers }: FinanceInput) {
  const expensesOf = sumExpenses(expenses)
  const channels = salesRegisterTotal(sales)
  const qoraKassa = sumMoney(sales.map((sale) => sale.qora_kassa))
  const uygaPul = sumMoney(sales.map((sale) => sale.uyga_pul))
  const surplus = sumMoney(sales.map((sale) => sale.ortiqcha_summa))
  const realExpense = expensesOf('real_expense')
  const salary = expensesOf('salary')
  const doctorBonus = expensesOf('doctor_bonus')
  const supplierPayment = Math.max(0, toAmount(ledgers.supplierPayments)) || expensesOf('supplier_payment')
  const motivPayout = Math.max(0, toAmount(ledgers.motivationPayouts))
  const srogSales = Math.max(0, toAmount(ledgers.quickSales))
  const income = sumMoney([channels, surplus])

  const turnover = sumMoney([income, uygaPul, addedBack])
  const { gross: grossProfit, net: netProfit } = ustamaProfit(turnover, ustama, realExpense)

  return {
    income,
    realExpense,
    supplierPayment,
    doctorBonus,
    loan: Math.max(0, toAmount(ledgers.loans)),
    salary,
    directorExpense: expensesOf('director_expense'),
    motivPayout,
    srogSales,
    qoraKassa,
    uygaPul,
    surplus,
    profit: sumMoney([income, -realExpense]),
    turnover,
    daromad: sumMoney([channels, secondCash ?? surplus]),
    grossProfit,
    netProfit,
  }
}

/** The same by place. The first day decides for all of it; without one the earlier rule holds. */
export function computeFinanceTotals(
  sales: readonly SaleValues[],
  expenses: readonly ExpenseInput[],
  supplierPayments?: number | null,
  loans?: number,
  motivationPayouts?: number,
  quickSales?: number,
  firstDay?: DayKey | null,
  secondCash?: number | null,
  ustama?: number,
): FinanceTotals {
  const rows = { sales, expenses, supplierPayments, loans, motivationPayouts, quickSales, ustama }
  if (isAfterCutover(firstDay)) return financeTotals({ ...rows, secondCash })
  const { qoraKassa, realExpense, salary, doctorBonus, motivPayout, srogSales, supplierPayment } = financeTotals(rows)
  const addedBack = sumMoney([qoraKassa, realExpense, salary, doctorBonus, motivPayout, srogSales, supplierPayment])
  return financeTotals({ ...rows, addedBack })
}
