import { queryOptions } from '@tanstack/react-query'
import { callFunction } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import { addDays, type DayKey } from '#/core/days'

/** So many days can be sent again in one go. */
export const RESEND_MAX_DAYS = 31
const OFFERED_DAYS = 92
const PAUSE_MS = 1000

export const RESEND_STATS_KEY = ['push-resend-stats']

/** How often this director was told of a branch's day, and when last. */
export const resendStatsQuery = (branchId: string, day: DayKey, userId: string) =>
  queryOptions({
    queryKey: [...RESEND_STATS_KEY, branchId, day, userId],
    queryFn: async () => {
      const messages = backendClient
        .from('notification_outbox')
        .select('created_at', { count: 'exact' })
        .match({ related_type: 'branch_daily_report', related_id: branchId, channel: 'push' })
        .eq('recipient_extra->>sana', day)
        .eq('recipient_extra->>user_id', userId)
      const { data, count } = await messages.order('created_at', { ascending: false }).limit(1).throwOnError()
      return { count: count ?? 0, last: data[0]?.created_at }
    },
  })

/** The days of which there is something to tell, the newest first. */
export const salesDaysQuery = (branchId: string, today: DayKey) =>
  queryOptions({
    queryKey: ['sales-days', branchId, today],
    queryFn: async (): Promise<DayKey[]> => {
      const sales = backendClient.from('sales').select('sana').match({ branch_id: branchId, is_deleted: false })
      const recent = sales.gte('sana', addDays(today, -OFFERED_DAYS)).lte('sana', today)
      const { data } = await recent.order('sana', { ascending: false }).limit(1000).throwOnError()
      return [...new Set(data.map(({ sana }) => sana))]
    },
  })

/** The backend tells every director of the branch's day once more. */
export const resendDailyReportPush = (branchId: string, day: DayKey) =>
  callFunction('send-push', { kind: 'resend', branch_id: branchId, sana: day })

/** One after the other, the oldest first. Answers the days that failed. */
export async function resendDays(branchId: string, days: readonly DayKey[], onProgress: (done: number) => void): Promise<DayKey[]> {
  const failed: DayKey[] = []
  for (const [position, day] of days.toSorted().entries()) {
    if (position > 0) await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
    const result = await resendDailyReportPush(branchId, day)
    if (!result.ok) failed.push(day)
    onProgress(position + 1)
  }
  return failed
}

/** Whether a phone of the directors can receive the message; also when that cannot be found out. */
export async function hasActivePhone(): Promise<boolean> {
  const { count, error } = await backendClient.from('device_tokens').select('*', { count: 'exact', head: true }).eq('is_active', true)
  return error !== null || (count ?? 0) > 0
}
