import { useState } from 'react'
import { authorsOf, filterExpenses, noFilters, sumExpenses } from './expenseFilters'
import { expenseCategories } from './expenseForm'
import { MOST_EXPENSES, useExpenseHistory } from './expenseQueries'

/** The expenses of the chosen period, or the newest, as they are filtered on the device. */
export function useExpenseList(enabled: boolean) {
  const [filters, setFilters] = useState(noFilters)
  const { from, to } = filters
  const { query, newest = [], expenses = [], older } = useExpenseHistory(enabled, { from, to })
  const known = [...newest, ...expenses]
  const found = filterExpenses(expenses, filters)
  return {
    query,
    filters,
    setFilters,
    categories: expenseCategories(known.map(({ turi }) => turi)),
    authors: authorsOf(known),
    /** What the sums count. */
    found,
    shown: [...found, ...filterExpenses(older, filters)],
    sum: sumExpenses(found),
    note: !(from && to) && expenses.length === MOST_EXPENSES ? `Faqat eng yangi ${MOST_EXPENSES} ta yozuv hisoblangan` : undefined,
  }
}
