import type { RealtimeChannel } from '@supabase/supabase-js'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { throttle } from './throttle'

const PAUSE_MS = 1200

export type TableName = keyof Database['public']['Tables']
export type TableFeed = { table: TableName; schema?: string; filter?: string }

/** Six characters, so that a screen that is mounted twice never shares a channel with itself. */
function randomTag(): string {
  return Math.random().toString(36).slice(2, 8).padEnd(6, '0')
}

/**
 * Reports changes of a table, a burst of them as one at its start and one at its end. Changes during a lost connection are
 * not sent again, so its return counts as a change. Returns the way out.
 */
export function watchTable(name: string, { table, schema = 'public', filter }: TableFeed, onChange: () => void): () => void {
  const changes = throttle(onChange, PAUSE_MS)
  const channel = backendClient
    .channel(`${name}-${randomTag()}`)
    .on('postgres_changes', { event: '*', schema, table, filter }, changes.request)
  const close = openFeed(channel, changes.request)
  return () => {
    changes.cancel()
    close()
  }
}

/** Subscribes a channel that has its listeners. `onReturn` is called after a lost connection: whatever changed meanwhile is not sent. */
export function openFeed(channel: RealtimeChannel, onReturn: () => void, onFailure?: (error: unknown) => void): () => void {
  let isWanted = true
  let mayHaveMissedChanges = false
  function subscribe() {
    if (!isWanted) return
    channel.subscribe((status) => {
      if (status === 'SUBSCRIBED' && mayHaveMissedChanges) onReturn()
      mayHaveMissedChanges = status !== 'SUBSCRIBED'
    })
  }
  // Right after a start the connection does not know the user yet, and to nobody the backend reports nothing.
  backendClient.realtime.setAuth().then(subscribe, subscribe).catch(onFailure)
  return () => {
    isWanted = false
    void backendClient.removeChannel(channel)
  }
}
