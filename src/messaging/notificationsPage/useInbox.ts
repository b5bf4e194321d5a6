import { useEffect, useState, useSyncExternalStore } from 'react'
import { useLocation } from 'react-router'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { openFeed } from '#/core/query/changeFeed'
import { uuid } from '#/core/uuid'
import { createInbox, type InboxEvent, type InboxRow, PAGE_SIZE } from './inbox'

async function readPage(userId: string, offset: number): Promise<InboxRow[]> {
  const page = backendClient
    .from('notifications')
    .select('id,title,message,is_read,link,type,created_at')
    .eq('user_id', userId)
    .order('created_at', { ascending: false })
    .order('id', { ascending: false })
    .range(offset, offset + PAGE_SIZE - 1)
  return (await page.throwOnError()).data
}

/** The user's inbox while a page shows it. */
export function useInbox(userId: string) {
  const [inbox] = useState(() => createInbox((offset) => readPage(userId, offset)))
  const state = useSyncExternalStore(inbox.subscribe, inbox.getState)

  // A link of a message may lead to the page while it is open.
  const { search } = useLocation()
  useEffect(() => inbox.readNewest(), [inbox, search])

  useEffect(() => {
    const rows = { event: '*', schema: 'public', table: 'notifications', filter: `user_id=eq.${userId}` } as const
    // Who comes back to the page at once must not get the channel that is just closing.
    const channel = backendClient
      .channel(`notif-page-${userId}-${uuid()}`)
      .on('postgres_changes', rows, (event) => inbox.receive(event as unknown as InboxEvent))
    // What comes while the phone sleeps, or before the feed stands, is sent to nobody.
    const closeFeed = openFeed(channel, inbox.readNewest)
    const stopListening = onLifecycle((event) => (event === 'resume' || event === 'online') && inbox.readNewest())
    return () => {
      closeFeed()
      stopListening()
    }
  }, [inbox, userId])

  /** All of the user's notifications, also those that are not loaded. */
  async function markAllRead() {
    const unread = backendClient.from('notifications').update({ is_read: true }).eq('user_id', userId).eq('is_read', false)
    await inbox.markAllRead(() => withTimeout(unread.throwOnError()))
    window.dispatchEvent(new Event('notifications:changed'))
  }

  return { inbox, state, markAllRead }
}
