import { useState } from 'react'
import { authorsOf, filterExpenses, noFilters, sumExpenses } from './expenseFilters'
import { expenseCategories } from './expenseForm'
import { MOST_EXPENSES, useExpenseHistory } from './expenseQueries'

/** The newest expenses as they are filtered on the device. */
export function useExpenseList(enabled: boolean) {
  const { query, expenses = [], older } = useExpenseHistory(enabled)
  const [filters, setFilters] = useState(noFilters)
  const found = filterExpenses(expenses, filters)
  return {
    query,
    filters,
    setFilters,
    categories: expenseCategories(expenses.map(({ turi }) => turi)),
    authors: authorsOf(expenses),
    /** What the sums count. */
    found,
    shown: [...found, ...filterExpenses(older, filters)],
    sum: sumExpenses(found),
    note: expenses.length === MOST_EXPENSES ? `Faqat eng yangi ${MOST_EXPENSES} ta yozuv hisoblangan` : undefined,
  }
}
