import { backendClient } from '#/core/backend/client'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore } from '#/core/deviceStore'
import { toFreshLink, toSafeInternalLink } from '#/core/inAppLink'

type Navigate = (link: string) => unknown

const PENDING_LINK_KEY = 'push_pending_link'
/** Each leads on to the user's home, which would take the place of a page that was opened here. */
const ENTRANCES = ['/', '/login', '/register']

let navigator: Navigate | null = null

export const isEntrance = (path: string): boolean => ENTRANCES.includes(path)

export function setDeepLinkNavigator(navigate: Navigate | null): void {
  navigator = navigate
}

/** Opens a page that a message leads to, or keeps it until somebody is signed in and has left the entrance. */
export function openDeepLink(link: string, notificationId?: string | null): void {
  if (notificationId) void markRead(notificationId)
  if (navigator && readStoredSessionUser() && !isEntrance(location.pathname)) navigator(toFreshLink(link))
  else deviceStore.set(PENDING_LINK_KEY, link)
}

async function markRead(id: string): Promise<void> {
  await backendClient.from('notifications').update({ is_read: true }).eq('id', id)
}

/** The link that waits, which thereby waits no longer. */
export function takePendingPushLink(): string | null {
  const link = deviceStore.get(PENDING_LINK_KEY)
  if (link !== null) deviceStore.remove(PENDING_LINK_KEY)
  return toSafeInternalLink(link)
}

/** What a push carries. Whoever sent it may have put anything there. */
export type PushPayload = Record<string, unknown>

export function readPayload(data: unknown): { link: string | null; notificationId: string | null } {
  const { link, notification_id } = (data ?? {}) as PushPayload
  const notificationId = typeof notification_id === 'string' || typeof notification_id === 'number' ? String(notification_id) : ''
  const ownPage = notificationId && `/bildirishnomalar/${encodeURIComponent(notificationId)}`
  return { link: toSafeInternalLink(link) ?? (ownPage || null), notificationId: notificationId || null }
}
