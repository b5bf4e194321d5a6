import { queryOptions } from '@tanstack/react-query'
import { callFunction } from '#/core/backend/callFunction'
import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { WORK_LIMIT_MS } from '#/core/backend/fetchInTime'
import { fetchAllPages, logFailure } from '#/core/backend/requests'

type BroadcastRow = Database['public']['Tables']['notification_broadcasts']['Row']
export type NotificationBroadcast = Pick<
  BroadcastRow,
  'id' | 'title' | 'message' | 'importance' | 'audience_type' | 'recipient_count' | 'created_at'
>
export type BroadcastAudience = BroadcastRow['audience_type']

/** Whom a message is for: everybody, the people of these branches, or these people. */
export type Audience = { audience_type: BroadcastAudience; audience_ids: string[] }
export type Broadcast = Audience & Pick<BroadcastRow, 'title' | 'message' | 'importance' | 'link'>

export const TITLE_LIMIT = 60
export const MESSAGE_LIMIT = 500

export const isAudienceChosen = ({ audience_type, audience_ids }: Audience): boolean => audience_type === 'all' || audience_ids.length > 0

export function isComplete(broadcast: Pick<Broadcast, 'title' | 'message'> & Audience): boolean {
  const { title, message } = broadcast
  const isWritten = Boolean(title.trim() && message.trim())
  return isWritten && title.length <= TITLE_LIMIT && message.length <= MESSAGE_LIMIT && isAudienceChosen(broadcast)
}

// Sending --------------------------------------------------------------------------------------------------------------------

export const recipientsQuery = (audience: Audience) =>
  queryOptions({
    queryKey: ['broadcastRecipients', audience],
    queryFn: async () => {
      const result = await callFunction<{ ok: true; recipients: number; with_push: number }>('send-push', {
        kind: 'broadcast_preview',
        ...audience,
      })
      if (!result.ok) throw new Error(result.error)
      return result.data
    },
    // People come and go: each choice is counted anew.
    staleTime: 0,
    gcTime: 0,
  })

type SendResult = { ok: true; recipients: number } | { ok: false; error: string }

const sendOnce = callOnce({
  traces: ({ title, message, importance, audience_type }: Broadcast) =>
    backendClient
      .from('notification_broadcasts')
      .select('recipient_count', { count: 'exact' })
      .match({ title, message, importance, audience_type })
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
  call: async (broadcast) => {
    const result = await callFunction<{ recipients: number }>('send-push', { kind: 'broadcast', ...broadcast })
    if (!result.ok) throw new Error(result.error)
    return result.data
  },
  limitMs: WORK_LIMIT_MS,
})

/** A message to many whose answer got lost is not sent a second time. */
export async function sendBroadcast(broadcast: Broadcast, attempt: string): Promise<SendResult> {
  try {
    const outcome = await sendOnce(broadcast, attempt)
    return { ok: true, recipients: outcome.sent ? outcome.row.recipient_count : outcome.answer.recipients }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Yuborilmadi') }
  }
}

export async function resendToUnread(broadcast_id: string) {
  return callFunction<{ resent: number }>('send-push', { kind: 'broadcast_resend', broadcast_id })
}

// What was sent --------------------------------------------------------------------------------------------------------------

const SENT_LIMIT = 50

/** `read` is null while nobody knows it. */
export type SentBroadcast = NotificationBroadcast & { total: number; read: number | null }

async function countReaders(broadcasts: readonly NotificationBroadcast[]): Promise<SentBroadcast[]> {
  const ids = broadcasts.map(({ id }) => id)
  const rows = await fetchAllPages((from, to) =>
    backendClient.from('notifications').select('broadcast_id,is_read').in('broadcast_id', ids).order('id').range(from, to),
  )
  return broadcasts.map((broadcast) => {
    const own = rows.filter(({ broadcast_id }) => broadcast_id === broadcast.id)
    return { ...broadcast, total: own.length || broadcast.recipient_count, read: own.filter(({ is_read }) => is_read).length }
  })
}

export const sentBroadcastsQuery = (refresh: number) =>
  queryOptions({
    queryKey: ['broadcasts', refresh],
    queryFn: async (): Promise<SentBroadcast[]> => {
      const { data } = await backendClient
        .from('notification_broadcasts')
        .select('id,title,message,importance,audience_type,recipient_count,created_at')
        .order('created_at', { ascending: false })
        .limit(SENT_LIMIT)
        .throwOnError()
      if (data.length === 0) return []
      return countReaders(data).catch((error) => {
        logFailure('countReaders', error)
        return data.map((broadcast) => ({ ...broadcast, total: broadcast.recipient_count, read: null }))
      })
    },
    staleTime: 0,
    gcTime: 0,
  })

export type Recipient = Pick<Database['public']['Tables']['notifications']['Row'], 'id' | 'user_id' | 'is_read'>

export const broadcastReadersQuery = (broadcastId: string) =>
  queryOptions({
    queryKey: ['broadcastReaders', broadcastId],
    queryFn: (): Promise<Recipient[]> =>
      fetchAllPages((from, to) =>
        backendClient.from('notifications').select('id,user_id,is_read').eq('broadcast_id', broadcastId).order('id').range(from, to),
      ),
    staleTime: 0,
    gcTime: 0,
  })

/** Who has not read it comes first, then by name. */
export function listRecipients(rows: readonly Recipient[], names: ReadonlyMap<string | null, string>) {
  return rows
    .map((row) => ({ ...row, name: names.get(row.user_id) || '—' }))
    .sort((a, b) => Number(a.is_read) - Number(b.is_read) || a.name.localeCompare(b.name))
}
