import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { searchFor } from '#/core/textSearch'
import type { Author, ListedExpense } from './expenseQueries'

export type ExpenseFilters = { search: string; branch: string; category: string; author: string; from?: DayKey; to?: DayKey }

export const noFilters: ExpenseFilters = { search: '', branch: 'all', category: 'all', author: 'all' }

export const isFiltered = ({ search, branch, category, author, from, to }: ExpenseFilters): boolean =>
  Boolean(search || from || to) || [branch, category, author].some((choice) => choice !== 'all')

type Filterable = Pick<ListedExpense, 'branch_id' | 'turi' | 'created_by' | 'sana' | 'sabab' | 'author'>

/** Both days count. */
export function filterExpenses<Expense extends Filterable>(expenses: readonly Expense[], filters: ExpenseFilters): Expense[] {
  const { search, branch, category, author, from = '', to = '9999' } = filters
  const isFound = searchFor(search)
  const fits = (choice: string, value: string | null) => choice === 'all' || choice === value
  return expenses.filter(
    (expense) =>
      fits(branch, expense.branch_id) &&
      fits(category, expense.turi) &&
      fits(author, expense.created_by) &&
      expense.sana >= from &&
      expense.sana <= to &&
      isFound(expense.sabab, expense.turi, expense.author?.name),
  )
}

export const sumExpenses = (expenses: readonly Pick<ListedExpense, 'miqdor'>[]): number => sumMoney(expenses.map(({ miqdor }) => miqdor))

/** Who has entered these expenses, by name. */
export function authorsOf(expenses: readonly Pick<ListedExpense, 'author'>[]): Author[] {
  const authors = new Map(expenses.flatMap(({ author }) => (author ? [[author.id, author]] : [])))
  return [...authors.values()].sort((a, b) => a.name.localeCompare(b.name))
}
