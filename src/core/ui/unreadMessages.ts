import { listStoredKeys, readStoredSessionUser, sessionStore } from '#/core/backend/storedSession'
import { uuid } from '#/core/uuid'

// The phone may end the application while its user looks away. What he has to read stays on the device until he has read it.

type UnreadMessage = { kind: 'info' | 'warning'; text: string; description: string }

const ownPrefix = () => `unread_${readStoredSessionUser()?.id}_`

/** Answers under which id it is kept. */
export function keepUnread(message: UnreadMessage): string {
  const id = ownPrefix() + uuid()
  sessionStore.setItem(id, JSON.stringify(message))
  return id
}

export const markRead = (id: string): void => sessionStore.removeItem(id)

export const listUnread = (): (UnreadMessage & { id: string })[] =>
  listStoredKeys(ownPrefix()).map((id) => ({ ...JSON.parse(sessionStore.getItem(id) ?? '{}'), id }))
