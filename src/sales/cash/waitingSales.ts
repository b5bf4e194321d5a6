import { queryOptions } from '@tanstack/react-query'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import { listOutboxRecords, type OutboxRecord } from '#/core/offline/outbox'
import { queryKeys } from '#/core/query/queryKeys'
import type { SaleRow } from '../record/salesService'
import type { LedgerMovement } from '../secondCash'

/** The sales that the backend has not taken yet. They are read anew with every refresh of the sales. */
export const waitingSalesQuery = queryOptions({
  queryKey: queryKeys.sales({ scope: 'unsent' }),
  queryFn: () => listOutboxRecords('CREATE_SALE'),
  staleTime: 0,
})

const SALE_MOVEMENTS = [
  { column: 'uyga_pul', category: 'sale_second_cash', direction: 'in' },
  { column: 'ortiqcha_summa', category: 'surplus', direction: 'in' },
  { column: 'qora_kassa', category: 'qora_kassa_out', direction: 'out' },
] as const

/** What a waiting sale has moved in the till already. Once the ledger knows a sale of the day, that one counts. */
export function waitingMovements(
  waiting: readonly OutboxRecord[],
  { branchId, date, ledger }: { branchId: string; date: DayKey; ledger: readonly LedgerMovement[] },
): LedgerMovement[] {
  const isBooked = ledger.some((row) => SALE_MOVEMENTS.some(({ category }) => category === row.category))
  const sales = waiting.flatMap(({ payload }) => (payload.mode === 'insert' ? [payload.row as SaleRow] : []))
  const sale = sales.find((row) => row.branch_id === branchId && row.sana === date)
  if (isBooked || !sale) return []
  return SALE_MOVEMENTS.map(({ column, ...movement }) => ({
    ...movement,
    amount: toAmount(sale[column]),
    reversed_at: null,
    reversal_of_id: null,
  }))
}
