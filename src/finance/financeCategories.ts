import type { Database } from '#/core/backend/database'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { isEmployeeLoanExpenseType } from '#/payroll/employeeLoanAccounting'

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
