import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { openFeed } from '#/core/query/changeFeed'
import { uuid } from '#/core/uuid'

type LeaveRow = Pick<
  Database['public']['Tables']['leave_requests']['Row'],
  'id' | 'user_id' | 'boshlanish_sana' | 'tugash_sana' | 'sabab' | 'status' | 'created_at'
>
export type IncomingLeave = LeaveRow & { profiles: { ism: string } | null }

const WAITING = 'kutilmoqda'

async function readRequester(userId: string): Promise<IncomingLeave['profiles']> {
  try {
    return (await withTimeout(backendClient.from('profiles').select('ism').eq('user_id', userId).maybeSingle().throwOnError())).data
  } catch (error) {
    logFailure('useIncomingLeave', error)
    return null
  }
}

/** Those that still wait, the newest first. */
async function readWaiting(since: string): Promise<IncomingLeave[]> {
  const columns = 'id, user_id, boshlanish_sana, tugash_sana, sabab, status, created_at, profiles!user_id(ism)'
  const waiting = backendClient.from('leave_requests').select(columns).eq('status', WAITING).gte('created_at', since)
  const { data } = await withTimeout(waiting.order('created_at', { ascending: false }).throwOnError())
  return data
}

/** The leave request that came last while this screen is open. `close` puts aside the one with the id, and only that. */
export function useIncomingLeave() {
  const [request, setRequest] = useState<IncomingLeave>()
  const [openedAt] = useState(() => new Date().toISOString())
  const closed = useRef(new Set<string>())

  const show = (leave: IncomingLeave) =>
    // Names may be read out of order.
    setRequest((shown) => (shown && Date.parse(shown.created_at) > Date.parse(leave.created_at) ? shown : leave))

  const onInsert = useEffectEvent(async (row: LeaveRow) => {
    if (row.status === WAITING) show({ ...row, profiles: await readRequester(row.user_id) })
  })

  /** What came while the phone slept was never reported, and ends after ten minutes. */
  const catchUp = useEffectEvent(async () => {
    try {
      const missed = (await readWaiting(openedAt)).find(({ id }) => !closed.current.has(id))
      if (missed) show(missed)
    } catch (error) {
      logFailure('useIncomingLeave', error) // the feed comes back with the network
    }
  })

  useEffect(() => {
    const inserts = { event: 'INSERT', schema: 'public', table: 'leave_requests' } as const
    const channel = backendClient
      .channel(`admin-leave-realtime-${uuid()}`)
      .on<LeaveRow>('postgres_changes', inserts, ({ new: row }) => void onInsert(row))
    return openFeed(channel, () => void catchUp())
  }, [])

  function close(id: string) {
    closed.current.add(id)
    setRequest((shown) => (shown?.id === id ? undefined : shown))
  }
  return { request, close }
}
