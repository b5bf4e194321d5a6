import { useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import type { PaymentSale } from './analyticsFigures'
import { PAYMENT_TYPES, type PaymentTypeKey } from './paymentTypes'

/** Of more sales only the newest are read. */
export const MOST_SALES = 5000
const DAYS = 366

/** What the channel brought in over the last year, the newest day first; it follows every change of a sale. */
export function usePaymentTypeSales(type: PaymentTypeKey, branchId: string | null) {
  const queryKey = ['payment-analytics', 'sales', type, branchId]
  useRealtimeTable('sales', [queryKey])
  return useQuery({ queryKey, queryFn: () => fetchPaymentTypeSales(type, branchId), staleTime: 30_000 })
}

async function fetchPaymentTypeSales(type: PaymentTypeKey, branchId: string | null): Promise<PaymentSale[]> {
  const { column } = PAYMENT_TYPES[type]
  const firstDay = addDays(todayYmd(), -DAYS)
  const rows = await fetchAllPages(
    async (from, to) => {
      if (from >= MOST_SALES) return { data: [], error: null }
      const sales = backendClient.from('sales').select(`id, sana, branch_id, created_at, ${column}`).eq('is_deleted', false)
      const wanted = branchId ? sales.eq('branch_id', branchId) : sales
      return wanted.gte('sana', firstDay).order('sana', { ascending: false }).order('id').range(from, to)
    },
    { pageSize: 1000 },
  )
  return rows.map(({ id, sana, branch_id, created_at, ...channel }) => ({
    id,
    sana,
    branch_id,
    created_at,
    amount: toAmount(Object.values(channel)[0]),
  }))
}
