import { deviceStore } from '#/core/deviceStore'

export type SessionUser = { id: string }
type StoredSession = { user: SessionUser; access_token?: string; refresh_token?: string }

const isSessionKey = (key: string) => key.startsWith('sb-') && key.endsWith('-auth-token')

/** What a full device could not take, and what it held instead. */
const unwritten = new Map<string, { value: string; outdated: string | null }>()

/**
 * Where the backend client keeps its session: on the device, and in memory until there is room. A renewed session replaces one
 * that the backend no longer takes, so losing it would sign the user out.
 */
export const sessionStore = {
  getItem(key: string): string | null {
    const waiting = unwritten.get(key)
    // Another page may have changed the session since.
    if (waiting && waiting.outdated === deviceStore.get(key)) sessionStore.setItem(key, waiting.value)
    else unwritten.delete(key)
    return unwritten.get(key)?.value ?? deviceStore.get(key)
  },
  setItem(key: string, value: string): void {
    if (deviceStore.set(key, value)) unwritten.delete(key)
    else unwritten.set(key, { value, outdated: deviceStore.get(key) })
  },
  removeItem(key: string): void {
    unwritten.delete(key)
    deviceStore.remove(key)
  },
}

const storedKeys = (): string[] => [...unwritten.keys(), ...deviceStore.keys()]

function parseSession(text: string | null): StoredSession | null {
  try {
    const stored = JSON.parse(text ?? 'null')
    const session = stored?.currentSession ?? stored
    return typeof session?.user?.id === 'string' && session.user.id ? session : null
  } catch {
    return null
  }
}

/** The session that the backend client keeps on this device, known without a network and without waiting. */
export function readStoredSession(): StoredSession | null {
  for (const key of storedKeys().filter(isSessionKey)) {
    const session = parseSession(sessionStore.getItem(key))
    if (session) return session
  }
  return null
}

export const readStoredSessionUser = (): SessionUser | null => readStoredSession()?.user ?? null

/** Also of what a full device has not taken yet. */
export const listStoredKeys = (prefix: string): string[] => [...new Set(storedKeys())].filter((key) => key.startsWith(prefix))

function deleteKeys(prefix: string): void {
  for (const key of listStoredKeys(prefix)) sessionStore.removeItem(key)
}

/** Forgets the session although the backend may not have heard of it. */
export const deleteStoredSession = () => deleteKeys('sb-')

/** What the user typed into forms and has not saved yet, and messages about his entries that he has not read. */
export function deleteOwnTexts(userId: string): void {
  for (const kind of ['form_draft', 'unread']) deleteKeys(`${kind}_${userId}_`)
}

const SIGNED_OUT_KEY = 'qx:signed-out'

/** The account that was signed out last by its user. It stands here from the first moment on, and until somebody signs in. */
export const readSignedOutUser = (): string | null => deviceStore.get(SIGNED_OUT_KEY)
export const markSignedOut = (userId: string) => deviceStore.set(SIGNED_OUT_KEY, userId)
export const forgetSignedOutUser = () => deviceStore.remove(SIGNED_OUT_KEY)

/** For the start: the application may have been closed while it still told the backend. */
export function completeSignOut(): void {
  const signedOut = readSignedOutUser()
  if (signedOut && readStoredSessionUser()?.id === signedOut) deleteStoredSession()
}

const EXPIRED_KEY = 'qx:session-expired'

/** The last session here ended by itself: the sign-in page says so, also after a restart, until somebody signs in. */
export const hasSessionExpired = (): boolean => deviceStore.get(EXPIRED_KEY) !== null

export function noteExpiredSession(hasExpired: boolean): void {
  if (hasExpired) deviceStore.set(EXPIRED_KEY, '1')
  else deviceStore.remove(EXPIRED_KEY)
}
