import { queryOptions } from '@tanstack/react-query'
import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { listWaitingRecords } from '#/core/offline/outbox'
import { queryKeys } from '#/core/query/queryKeys'

export type WaitingExpense = { id: string; row: Database['public']['Tables']['expenses']['Insert'] }

/** The user's expenses that the backend has not taken yet. They are read anew with every refresh of the expenses. */
export const waitingExpensesQuery = queryOptions({
  queryKey: queryKeys.expenses({ scope: 'unsent' }),
  queryFn: async (): Promise<WaitingExpense[]> => {
    const records = await listWaitingRecords('CREATE_EXPENSE')
    return records.flatMap(({ id, payload }) => (payload.mode === 'insert' && payload.table === 'expenses' ? { id, row: payload.row } : []))
  },
  staleTime: 0,
})

/** Those that a branch pays for itself on a day. `stored` are the ids that the backend has nevertheless: only its answer got lost. */
export function findWaitingExpenses(
  waiting: readonly WaitingExpense[],
  branchId: string,
  date: DayKey,
  stored: readonly (string | null)[],
): WaitingExpense[] {
  return waiting.filter(
    ({ id, row }) => row.branch_id === branchId && row.sana === date && row.source !== 'director' && !stored.includes(id),
  )
}
