import { queryOptions, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { fetchRowsById } from '#/core/backend/requests'
import type { DateRange, DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { useProfilesLite, useStaffChoices } from '#/core/query/referenceData'
import { ROLE_LABELS } from '#/core/session/roles'
import { useHighlight } from '#/core/ui/useHighlight'
import { NON_LOAN_EXPENSE_FILTER } from '#/payroll/employeeLoanAccounting'

export const MOST_EXPENSES = 500

/** Neither loans to employees nor the arrivals of goods, which have lists of their own. */
const listedExpenses = () =>
  backendClient
    .from('expenses')
    .select('*, branches!expenses_branch_id_fkey(nom)')
    .or(NON_LOAN_EXPENSE_FILTER)
    .eq('is_deleted', false)
    .neq('turi', 'supplier_expense')

/** All of a period that has both its days; else the newest until or since that day. */
export const expenseHistoryQuery = ({ from, to }: Partial<DateRange> = {}) =>
  queryOptions({
    queryKey: queryKeys.expenses({ scope: 'page', from, to }),
    meta: { isKept: !from && !to },
    queryFn: async ({ signal }) => {
      const ofPeriod = () => {
        const sinceFrom = from ? listedExpenses().gte('sana', from) : listedExpenses()
        return to ? sinceFrom.lte('sana', to) : sinceFrom
      }
      if (from && to) return (await fetchRowsById(ofPeriod, { signal })).sort(newestFirst)
      const newest = ofPeriod().order('sana', { ascending: false }).order('created_at', { ascending: false }).order('id')
      return (await newest.limit(MOST_EXPENSES).throwOnError()).data
    },
  })

type Entered = { sana: DayKey; created_at: string }
const newestFirst = (a: Entered, b: Entered) => b.sana.localeCompare(a.sana) || b.created_at.localeCompare(a.created_at)

const expenseQuery = (id: string) =>
  queryOptions({
    queryKey: queryKeys.expenses({ scope: 'one', id }),
    queryFn: async () => (await listedExpenses().eq('id', id).maybeSingle().throwOnError()).data,
  })

type ExpenseRow = Awaited<ReturnType<NonNullable<ReturnType<typeof expenseHistoryQuery>['queryFn']>>>[number]
export type ListedExpense = ExpenseRow & { author?: Author }
export type Author = { id: string; name: string; role: string }

/** The expenses of the period with their authors, and the older one that the address leads to. */
export function useExpenseHistory(enabled: boolean, period: Partial<DateRange>) {
  const authors = useAuthors()
  const withAuthor = (row: ExpenseRow): ListedExpense => ({ ...row, author: authors.get(row.created_by ?? '') })
  const newest = useQuery({ ...expenseHistoryQuery(), enabled })
  const query = useQuery({ ...expenseHistoryQuery(period), enabled })

  // The address forgets the row as soon as it is in sight, where it has to stay.
  const highlight = useHighlight()
  const [sought, setSought] = useState(highlight)
  if (highlight && highlight !== sought) setSought(highlight)
  const isOlder = sought !== null && query.data !== undefined && !query.data.some(({ id }) => id === sought)
  const { data: older } = useQuery({ ...expenseQuery(sought ?? ''), enabled: enabled && isOlder })

  return {
    query,
    newest: newest.data?.map(withAuthor),
    expenses: query.data?.map(withAuthor),
    older: isOlder && older ? [withAuthor(older)] : [],
  }
}

function useAuthors(): ReadonlyMap<string, Author> {
  const { data: profiles = [] } = useProfilesLite({ includeArchived: true })
  return new Map(useStaffChoices(profiles).map(({ value: id, label: name, role }) => [id, { id, name, role: ROLE_LABELS[role] }]))
}
