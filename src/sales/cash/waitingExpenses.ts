import { queryOptions } from '@tanstack/react-query'
import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import { listWaitingRecords } from '#/core/offline/outbox'
import { queryKeys } from '#/core/query/queryKeys'
import type { LedgerMovement } from '../secondCash'
import { isSaleBooked, type WaitingSale } from './waitingSales'

export type WaitingExpense = { id: string; enteredAt: number; row: Database['public']['Tables']['expenses']['Insert'] }

/** The user's expenses that the backend has not taken yet. They are read anew with every refresh of the expenses. */
export const waitingExpensesQuery = queryOptions({
  queryKey: queryKeys.expenses({ scope: 'unsent' }),
  queryFn: async (): Promise<WaitingExpense[]> => {
    const records = await listWaitingRecords('CREATE_EXPENSE')
    return records.flatMap(({ id, payload, created_at: enteredAt }) =>
      payload.mode === 'insert' && payload.table === 'expenses' ? { id, enteredAt, row: payload.row } : [],
    )
  },
  staleTime: 0,
})

/** Those that a branch has paid out of its own money. */
export const paidByBranch = (waiting: readonly WaitingExpense[], branchId: string): WaitingExpense[] =>
  waiting.filter(({ row }) => row.branch_id === branchId && row.source !== 'director')

/** Those that will count for the day: its sale closes it for what is entered later, and for all that arrives behind it. */
export function countsFor(day: DayKey, ledger: Parameters<typeof isSaleBooked>[0], sale?: WaitingSale) {
  const closedAt = isSaleBooked(ledger) ? 0 : (sale?.enteredAt ?? Number.POSITIVE_INFINITY)
  return ({ row, enteredAt }: WaitingExpense): boolean => row.sana === day && enteredAt < closedAt
}

export const expenseMovement = ({ row }: WaitingExpense): LedgerMovement => ({
  category: 'expense',
  direction: 'out',
  amount: toAmount(row.miqdor),
  reversed_at: null,
  reversal_of_id: null,
})
