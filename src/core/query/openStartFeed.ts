import { backendClient } from '#/core/backend/client'
import { openFeed } from './changeFeed'
import { startFeed } from './feedsFirst'

/** By then the first page has all its own feeds. */
const START_MS = 30_000

/**
 * The feed of all tables, for the first moments. It is there before the code of the page, and tells what the page's own feeds miss until
 * they stand: without it every read of a start would be made twice.
 */
export function openStartFeed(): void {
  startFeed.isExpected()
  const channel = backendClient
    .channel('start')
    .on('postgres_changes', { event: '*', schema: 'public' }, ({ table }) => startFeed.tells(table))
  const close = openFeed(channel, startFeed.stands, startFeed.ends)
  setTimeout(() => {
    startFeed.ends()
    close()
  }, START_MS)
}
