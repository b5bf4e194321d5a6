import type { RealtimeChannel, RealtimePostgresChangesPayload } from '@supabase/supabase-js'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { expectFeed, missedUntil, startFeed } from './feedsFirst'
import { throttle } from './throttle'

const PAUSE_MS = 1200

export type TableName = keyof Database['public']['Tables']
export type TableFeed = { table: TableName; schema?: string; filter?: string }

/** Six characters, so that a screen that is mounted twice never shares a channel with itself. */
function randomTag(): string {
  return Math.random().toString(36).slice(2, 8).padEnd(6, '0')
}

/** What a feed has told since the last time. */
export type TableChange = {
  table: TableName
  /** The changed rows; null when nobody can name them all. */
  ids: ReadonlySet<string> | null
  /** What was asked for later knows of it already, by `performance.now()`. */
  at: number
}

/**
 * Reports changes of a table, a burst of them as one at its start and one at its end. What changed before the feed stood, or during
 * a lost connection, is never sent: each time that it stands counts as a change of all rows. Returns the way out.
 */
export function watchTable(
  name: string,
  { table, schema = 'public', filter }: TableFeed,
  onChange: (change: TableChange) => void,
): () => void {
  let ids: Set<string> | null = new Set()
  let at = 0
  const changes = throttle(() => {
    const change = { table, ids, at }
    ids = new Set()
    onChange(change)
  }, PAUSE_MS)
  function note(id: string | undefined, moment = performance.now()) {
    if (id) ids?.add(id)
    else ids = null
    at = Math.max(at, moment)
    changes.request()
  }
  const channel = backendClient
    .channel(`${name}-${randomTag()}`)
    .on('postgres_changes', { event: '*', schema, table, filter }, (told: RealtimePostgresChangesPayload<Record<string, string>>) =>
      note({ ...told.old, ...told.new }.id),
    )
  const close = openFeed(channel, () => note(undefined, missedUntil(table)))
  return () => {
    changes.cancel()
    close()
  }
}

/** How `useRealtimeTable` names a feed; without a filter it tells all changes of the table. */
export const feedName = (table: TableName, filter = 'all'): string => `realtime-${table}-${filter}`

/** Whether an open page is told of all changes of the table. */
export const isWatched = (table: TableName): boolean =>
  backendClient.getChannels().some(({ topic, state }) => state === 'joined' && topic.startsWith(`realtime:${feedName(table)}-`))

/** Subscribes a channel that has its listeners. `onReady` is called each time that the backend begins to report: what changed before is not sent. */
export function openFeed(channel: RealtimeChannel, onReady: () => void, onFailure?: (error: unknown) => void): () => void {
  let isWanted = true
  const settle = expectFeed()
  // A channel is joined some moments before the backend watches the tables for it.
  channel.on('system', {}, ({ extension, status }) => {
    if (extension === 'postgres_changes' && status === 'ok') {
      onReady()
      settle(true)
    }
  })
  const noteFailure = (state: string) => state === 'CHANNEL_ERROR' && startFeed.ends() // the connection is lost
  const subscribe = () => void (isWanted && channel.subscribe(noteFailure))
  // Right after a start the connection does not know the user yet, and to nobody the backend reports nothing.
  backendClient.realtime.setAuth().then(subscribe, subscribe).catch(onFailure)
  return () => {
    isWanted = false
    settle(false)
    void backendClient.removeChannel(channel)
  }
}
