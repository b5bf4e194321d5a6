import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { type DayKey, parseYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { addMonths, currentMonth } from '#/core/ui/yearMonth'

type Payment = Pick<Database['public']['Tables']['salary_payments']['Row'], 'oy' | 'yil' | 'paid_amount'>

export const salaryHistoryQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.salary('history', userId),
    queryFn: (): Promise<Payment[]> =>
      fetchAllPages((first, last) => {
        const payments = backendClient.from('salary_payments').select('oy, yil, paid_amount')
        return payments.eq('user_id', userId).eq('is_deleted', false).order('yil').order('oy').order('id').range(first, last)
      }),
  })

const MONTHS_SHOWN = 12

/** The last twelve months up to the one of today; one without payments counts 0. */
export function salaryByMonth(payments: readonly Payment[], today: DayKey) {
  return Array.from({ length: MONTHS_SHOWN }, (_, index) => {
    const { year, month } = addMonths(currentMonth(parseYmd(today)), index + 1 - MONTHS_SHOWN)
    const ofMonth = payments.filter(({ oy, yil }) => yil === year && oy === month + 1)
    return {
      label: `${SHORT_MONTH_NAMES[month]} '${String(year).slice(-2)}`,
      paid: sumMoney(ofMonth.map(({ paid_amount }) => paid_amount)),
    }
  })
}
