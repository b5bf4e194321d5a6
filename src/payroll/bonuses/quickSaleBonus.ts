import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { tashkentDate } from '#/core/tashkent'

/** By this beginning of their notes the bonuses for quick sales are known. */
export const QUICK_SALES = 'Muddati yaqin tovarlar'

type Sale = { sana: DayKey; bonus_amount: number }
type Bonus = { amount: number; note: string | null; created_at: string }

/**
 * What somebody has earned with goods near their expiry and not got yet. What was given has paid the oldest of his `sales`, which come by
 * day. `others` is what he got since the first unpaid one under other notes: that may have been for his sales too.
 */
export function findUnpaidQuickSales(sales: readonly Sale[], bonuses: readonly Bonus[]) {
  const isForSales = ({ note }: Bonus) => note?.startsWith(QUICK_SALES) === true
  const sum = (found: readonly Bonus[]) => sumMoney(found.map(({ amount }) => amount))
  const given = sum(bonuses.filter(isForSales))
  let earned = 0
  let since: DayKey | undefined
  for (const { sana, bonus_amount } of sales) {
    earned += bonus_amount
    if (earned > given) since ??= sana
  }
  if (!since) return undefined
  const first = since
  const others = bonuses.filter((bonus) => !isForSales(bonus) && tashkentDate(bonus.created_at) >= first)
  return { amount: earned - given, since, others: sum(others) }
}

/** What an employee has earned by quick sales, and all bonuses that he got. */
export const bonusRecordsQuery = (userId: string) =>
  queryOptions({
    queryKey: ['salary', 'bonus-records', userId],
    queryFn: async () => {
      const [sales, bonuses] = await Promise.all([
        fetchAllPages((from, to) => {
          const own = backendClient.from('srog_sales').select('sana, bonus_amount').eq('user_id', userId).eq('is_deleted', false)
          return own.order('sana').order('id').range(from, to)
        }),
        fetchAllPages((from, to) => {
          const own = backendClient.from('employee_bonuses').select('id, amount, note, created_at').eq('user_id', userId)
          return own.order('id').range(from, to)
        }),
      ])
      return { sales, bonuses }
    },
    staleTime: 0,
  })
