import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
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

/** The first day of a period decides for all of it. Without a day the earlier rule holds. */
export const isAfterCutover = (firstDay?: DayKey | null): boolean => (firstDay ?? '') >= SECOND_CASH_CUTOVER_DATE

/** What a pharmacy or a branch took in during a period, and what it paid out of that. */
export type Takings = {
  /** The four channels that go through the books. */
  channels: number
  surplus?: number
  uygaPul: number
  qoraKassa: number
  /** Expenses, wages, bonuses, distributors, quick sales. */
  paid: readonly unknown[]
}

/** "Jami aylanma". Before the cut-over the takings were counted after the day's payments, which are added back. */
export function periodTurnover(firstDay: DayKey | null | undefined, { channels, surplus, uygaPul, qoraKassa, paid }: Takings): number {
  return sumMoney([channels, surplus, uygaPul, ...(isAfterCutover(firstDay) ? [] : [qoraKassa, ...paid])])
}

/** "Sof foyda" where it follows the cut-over: by the markup from then on, before it what the channels and the surplus left over. */
export function periodProfit(
  firstDay: DayKey | null | undefined,
  { turnover, income, expense, ustama }: { turnover: number; income: number; expense: number; ustama: number },
): number {
  return isAfterCutover(firstDay) ? ustamaProfit(turnover, ustama, expense).net : sumMoney([income, -expense])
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
  /** It alone decides by which rule the turnover counts. */
  firstDay?: DayKey | null
  /** What the second cash holds takes the place of the surplus in "Daromad". */
  secondCash?: number | null
  ustama?: number
}

export type FinanceTotals = ReturnType<typeof financeTotals>

/** Turnover and profit of a period. */
export function financeTotals({ sales, expenses, firstDay, secondCash, ustama = DEFAULT_USTAMA, ...ledgers }: FinanceInput) {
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

  const paid = [realExpense, salary, doctorBonus, motivPayout, srogSales, supplierPayment]
  const turnover = periodTurnover(firstDay, { channels, surplus, uygaPul, qoraKassa, paid })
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
    daromad: isAfterCutover(firstDay) ? sumMoney([channels, secondCash ?? surplus]) : income,
    grossProfit,
    netProfit,
  }
}

/** The same by place. */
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
  return financeTotals({ sales, expenses, supplierPayments, loans, motivationPayouts, quickSales, firstDay, secondCash, ustama })
}
