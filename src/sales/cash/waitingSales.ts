import { queryOptions } from '@tanstack/react-query'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import { isInHand, listWaitingRecords } from '#/core/offline/outbox'
import type { SalePayload } from '#/core/offline/pendingSales'
import { queryKeys } from '#/core/query/queryKeys'
import type { LedgerMovement } from '../secondCash'

/** The user's sales that the backend has not taken yet. They are read anew with every refresh of the sales. */
export const waitingSalesQuery = queryOptions({
  queryKey: queryKeys.sales({ scope: 'unsent' }),
  queryFn: async () => {
    const records = await listWaitingRecords('CREATE_SALE')
    return records.map(({ id, payload, created_at }) => ({
      ...(payload as SalePayload),
      isBeingSaved: isInHand(id),
      enteredAt: created_at,
    }))
  },
  staleTime: 0,
})

export type WaitingSale = SalePayload & { isBeingSaved: boolean; enteredAt: number }

const SALE_MOVEMENTS = [
  { column: 'uyga_pul', category: 'sale_second_cash', direction: 'in' },
  { column: 'ortiqcha_summa', category: 'surplus', direction: 'in' },
  { column: 'qora_kassa', category: 'qora_kassa_out', direction: 'out' },
] as const

/** The sale that the user has entered for the day and the backend has not confirmed. */
export function findWaitingSale(waiting: readonly WaitingSale[], branchId: string, date: DayKey): WaitingSale | undefined {
  return waiting.find(({ row }) => row?.branch_id === branchId && row.sana === date)
}

/** A sale without second cash leaves no trace there. */
export const isSaleBooked = (ledger: readonly BookedMovement[]): boolean =>
  ledger.some(({ category }) => SALE_MOVEMENTS.some((movement) => movement.category === category))

/** What a waiting sale and its return have moved in the till already, as far as the ledger does not know it yet. */
export function waitingMovements(
  { row, customerReturn }: SalePayload,
  ledger: readonly BookedMovement[],
  isBooked = isSaleBooked(ledger),
): LedgerMovement[] {
  const isReturnBooked = ledger.some(({ category, ref_id }) => category === 'customer_return' && ref_id === customerReturn?.id)
  const ofSale = SALE_MOVEMENTS.map(({ column, ...movement }) => ({ ...movement, amount: toAmount(row[column]) }))
  const ofReturn = { category: 'customer_return', direction: 'out', amount: toAmount(customerReturn?.summa) } as const
  return [...(isBooked ? [] : ofSale), ...(isReturnBooked ? [] : [ofReturn])]
    .filter(({ amount }) => amount > 0)
    .map((movement) => ({ ...movement, reversed_at: null, reversal_of_id: null }))
}

type BookedMovement = LedgerMovement & { ref_id?: string | null }
