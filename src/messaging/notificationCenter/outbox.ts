/*
 * Reads the message outbox and puts messages back in the queue. Lists and counts share one key
 * prefix, so a single invalidation reaches them all. A resend first resets the rows in the table
 * and then calls the backend function that processes the queue; the order matters, because that
 * function is asked to send what waits there.
 */
import { queryOptions } from '@tanstack/react-query'
import { callFunction } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { DAY_MS } from '#/core/days'
import type { OutboxItem } from '../smsStatus'

export type Channel = OutboxItem['channel']
export type StatusFilter = 'all' | 'queued' | 'sent' | 'failed'

const OUTBOX_KEY = ['notifications', 'outbox'] as const
const NEWEST = 200

/**
 * Returns a function, so nothing is requested until a count is read. An error in the answer
 * becomes null here, and a thrown one is caught in `outboxCountsQuery`.
 */
const countOf = (narrow: (rows: ReturnType<typeof countAll>) => ReturnType<typeof countAll>) => async (): Promise<number | null> => {
  const { count, error } = await narrow(countAll())
  return error ? null : count
}
const countAll = () => backendClient.from('notification_outbox').select('id', { count: 'exact', head: true })

/**
 * Takes a function and not a date, so the limit is worked out at each read; a fixed one would
 * still mean yesterday after midnight on a page left open.
 */
const countSince = (moment: () => Date) => countOf((rows) => rows.gte('created_at', moment().toISOString()))
const countWith = (status: OutboxItem['status']) => countOf((rows) => rows.eq('status', status))
const daysAgo = (days: number) => () => new Date(Date.now() - days * DAY_MS)

/** By the device's clock. A count that failed is null: nobody may take it for 0. */
const COUNTS = [
  { label: 'Bugun', read: countSince(() => new Date(new Date().setHours(0, 0, 0, 0))) },
  { label: '7 kun', read: countSince(daysAgo(7)) },
  { label: '30 kun', read: countSince(daysAgo(30)) },
  { label: 'Yuborilgan', read: countWith('sent') },
  { label: 'Xato', read: countWith('failed') },
  { label: 'Navbatda', read: countWith('queued') },
]

export const COUNT_LABELS = COUNTS.map(({ label }) => label)

export const outboxCountsQuery = queryOptions({
  queryKey: [...OUTBOX_KEY, 'counts'],
  // Each read catches its own failure, so one broken count leaves the other five in place.
  queryFn: () => Promise.all(COUNTS.map(({ read }) => read().catch(() => null))),
  refetchOnMount: 'always',
})

export const outboxQuery = (channel: Channel, status: StatusFilter) =>
  queryOptions({
    queryKey: [...OUTBOX_KEY, channel, status],
    queryFn: async (): Promise<OutboxItem[]> => {
      const rows = backendClient.from('notification_outbox').select('*').eq('channel', channel)
      // Filtered before the limit applies, so 'failed' brings the newest 200 failed ones and not
      // just those among the newest 200.
      const shown = status === 'all' ? rows : rows.eq('status', status)
      return (await shown.order('created_at', { ascending: false }).limit(NEWEST).throwOnError()).data
    },
    refetchOnMount: 'always',
  })

/** Sends what waits, and answers how many messages that were. */
export async function processQueue(request?: { channel: Channel; ids?: string[] }): Promise<number> {
  const answer = await callFunction<{ processed?: number }>('notification-process-queue', request)
  if (!answer.ok) throw new Error(answer.error)
  return answer.data?.processed ?? 0
}

const backInQueue = () =>
  backendClient
    .from('notification_outbox')
    .update({ status: 'queued' as const, attempts: 0, last_error: null, scheduled_at: new Date().toISOString() }, { count: 'exact' })

/** A message may have gone out since the list was read, and its client must not get it twice. */
export async function resendMessage({ id, channel }: Pick<OutboxItem, 'id' | 'channel'>): Promise<void> {
  // The status is tested within the update itself, so no gap lies between check and change. A
  // message sent meanwhile matches no row, and the empty answer raises the error below.
  const update = backInQueue().eq('id', id).in('status', ['failed', 'queued']).select('id').throwOnError()
  const { data } = await withTimeout(update)
  if (data.length === 0) throw new Error('Bu xabar allaqachon yuborilgan')
  await processQueue({ channel, ids: [id] })
}

/** All that have failed, also those that no list shows. */
export async function resendFailed(channel: Channel): Promise<number> {
  const { count } = await withTimeout(backInQueue().eq('channel', channel).eq('status', 'failed').throwOnError())
  await processQueue({ channel })
  // The number of rows put back, which may differ from what `processQueue` reports.
  return count ?? 0
}
