import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { salesMoneyTotal } from '#/sales/secondCash'

export type Notification = Database['public']['Tables']['notifications']['Row']

/** An address may name anything; the backend looks for an id only. */
const INVALID_ID = '22P02'

/** Reads a notification, which thereby is read. Null when there is none of this user. */
export const notificationQuery = (userId: string, id: string) =>
  queryOptions({
    queryKey: ['notification', userId, id],
    queryFn: async (): Promise<Notification | null> => {
      const { data, error } = await backendClient.from('notifications').select('*').eq('id', id).maybeSingle()
      if (error && error.code !== INVALID_ID) throw error
      // The director also finds those that others got from him.
      if (data?.user_id !== userId) return null
      if (!data.is_read) void markRead(id)
      return data
    },
    staleTime: 0,
    gcTime: 0,
  })

async function markRead(id: string): Promise<void> {
  try {
    await withTimeout(backendClient.from('notifications').update({ is_read: true }).eq('id', id).throwOnError())
  } catch (error) {
    logFailure('markRead', error)
  }
  window.dispatchEvent(new Event('notifications:changed'))
}

/** What the sales of a day say, where a notification has no report in it. `total` is null when they could not be read. */
export const daySalesQuery = (report: { branch: string; day: string } | null) =>
  queryOptions({
    queryKey: ['notificationSales', report],
    queryFn: async () => {
      const { branch = '', day = '' } = report ?? {}
      const [branches, sales] = await Promise.all([
        backendClient.from('branches').select('nom').eq('id', branch).maybeSingle(),
        backendClient
          .from('sales')
          .select(`${REGISTER_COLUMNS}, uyga_pul, ortiqcha_summa`)
          .eq('branch_id', branch)
          .eq('sana', day)
          .eq('is_deleted', false),
      ])
      return { branchName: branches.data?.nom ?? '—', total: sales.data && salesMoneyTotal(sales.data) }
    },
    enabled: report !== null,
    staleTime: 0,
    gcTime: 0,
  })
