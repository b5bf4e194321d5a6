import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { sumMoney } from '#/core/money'

/** By this note the bonuses for quick sales are known. */
export const QUICK_SALES = 'Muddati yaqin tovarlar'

/** What somebody has earned with goods near their expiry and not got yet, and since when: what was given paid the oldest sales. */
export const quickSaleBonusQuery = (userId: string) =>
  queryOptions({
    queryKey: ['salary', 'quick-sale-bonus', userId],
    queryFn: async () => {
      const [earned, given] = await Promise.all([
        fetchAllPages((from, to) =>
          backendClient
            .from('srog_sales')
            .select('bonus_amount, sana')
            .eq('user_id', userId)
            .eq('is_deleted', false)
            .order('sana')
            .order('id')
            .range(from, to),
        ),
        fetchAllPages((from, to) =>
          backendClient
            .from('employee_bonuses')
            .select('amount')
            .eq('user_id', userId)
            .like('note', `${QUICK_SALES}%`)
            .order('id')
            .range(from, to),
        ),
      ])
      let rest = sumMoney(given.map(({ amount }) => amount))
      const unpaid = earned.filter(({ bonus_amount }) => {
        rest -= bonus_amount
        return rest < 0
      })
      return { amount: Math.max(0, -rest), since: unpaid[0]?.sana ?? '' }
    },
    staleTime: 0,
  })
