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
  let isWanted = true
  let mayHaveMissedChanges = false
  function subscribe() {
    if (!isWanted) return
    channel.subscribe((status) => {
      if (status === 'SUBSCRIBED' && mayHaveMissedChanges) changes.request()
      mayHaveMissedChanges = status !== 'SUBSCRIBED'
    })
  }
  // Right after a start the connection does not know the user yet, and to nobody the backend reports nothing.
  backendClient.realtime.setAuth().then(subscribe, subscribe)
  return () => {
    isWanted = false
    changes.cancel()
    void backendClient.removeChannel(channel)
  }
}
