import { queryOptions } from '@tanstack/react-query'
import { callFunction } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { fetchAllPages, logFailure, withTimeout } from '#/core/backend/requests'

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

async function readEqualOnes({ title, message, importance, audience_type }: Broadcast) {
  const equal = backendClient.from('notification_broadcasts').select('id, recipient_count')
  const { data } = await withTimeout(equal.match({ title, message, importance, audience_type }).throwOnError())
  return data
}

/**
 * Sends a message to many, once: the backend gives it its id, so what stood there before the first attempt tells whether one
 * that got no answer has arrived. `id` names the attempts of one message.
 */
export function createBroadcastSender() {
  const earlier = new Map<string, ReadonlySet<string>>()

  return async function sendBroadcast(broadcast: Broadcast, id: string): Promise<SendResult> {
    try {
      const equal = await readEqualOnes(broadcast)
      const known = earlier.get(id) ?? new Set(equal.map((row) => row.id))
      const arrived = equal.find((row) => !known.has(row.id))
      if (arrived) return { ok: true, recipients: arrived.recipient_count }
      earlier.set(id, known)
    } catch (error) {
      return { ok: false, error: toFriendlyError(error, 'Yuborilmadi') }
    }
    const result = await callFunction<{ recipients: number }>('send-push', { kind: 'broadcast', ...broadcast })
    return result.ok ? { ok: true, recipients: result.data.recipients } : result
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
