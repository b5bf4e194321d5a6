export type SessionUser = { id: string }

const isSessionKey = (key: string) => key.startsWith('sb-') && key.endsWith('-auth-token')

function storedKeys(): string[] {
  try {
    return Object.keys(localStorage)
  } catch {
    return []
  }
}

function readUser(key: string): SessionUser | null {
  try {
    const session = JSON.parse(localStorage.getItem(key) ?? 'null')
    const user = session?.user ?? session?.currentSession?.user
    return typeof user?.id === 'string' && user.id ? user : null
  } catch {
    return null
  }
}

/** The account of the session that the backend client keeps on this device, known without a network and without waiting. */
export function readStoredSessionUser(): SessionUser | null {
  for (const key of storedKeys().filter(isSessionKey)) {
    const user = readUser(key)
    if (user) return user
  }
  return null
}

function deleteKeys(prefix: string): void {
  for (const key of storedKeys()) if (key.startsWith(prefix)) localStorage.removeItem(key)
}

/** Forgets the session although the backend may not have heard of it. */
export const deleteStoredSession = () => deleteKeys('sb-')

/** What was typed into forms and not saved yet, by whichever user of this device. */
export const deleteFormDrafts = () => deleteKeys('form_draft_')
