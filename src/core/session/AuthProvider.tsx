import { type ReactNode, useEffect, useState, useSyncExternalStore } from 'react'
import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { deleteStoredSession } from '#/core/backend/storedSession'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { watchTable } from '#/core/query/changeFeed'
import { startQueryCachePersistence } from '#/core/query/persistence'
import { queryClient } from '#/core/query/queryClient'
import { dismissToasts, showUnread } from '#/core/ui/toast'
import { finishSignOut } from './finishSignOut'
import { fetchProfile } from './profile'
import { createSession } from './session'
import { AuthContext } from './useAuth'

const SESSION_LIMIT_MS = 8000
const LONGEST_LOADING_MS = 6000

type Session = ReturnType<typeof createSession>

async function askForSession(session: Session) {
  try {
    const { data, error } = await withTimeout(backendClient.auth.getSession(), SESSION_LIMIT_MS, 'getSession')
    if (error) throw error
    // What is stored all the same belongs to a backend that an earlier version used.
    if (!data.session) deleteStoredSession()
    session.notice('INITIAL_SESSION', data.session?.user ?? null)
  } catch (error) {
    logFailure('getSession', error)
    session.noAnswer()
  }
}

/** Connects the session to the backend client until the returned function is called. */
function follow(session: Session) {
  // The client waits for this callback, so it must not wait for the client.
  const { data } = backendClient.auth.onAuthStateChange((event, answer) => session.notice(event, answer?.user ?? null))
  void askForSession(session)
  const timer = setTimeout(session.stopWaiting, LONGEST_LOADING_MS)
  const stopListening = onLifecycle((event) => {
    if (event === 'resume' || event === 'online') session.resume()
  })
  return () => {
    stopListening()
    clearTimeout(timer)
    data.subscription.unsubscribe()
    session.ignoreRunningLoads()
  }
}

export function AuthProvider({ children }: { children: ReactNode }) {
  const [session] = useState(() => createSession({ fetchProfile, onAccount: () => startQueryCachePersistence(queryClient) }))
  const state = useSyncExternalStore(session.subscribe, session.getState)
  useEffect(() => follow(session), [session])
  useEffect(() => void finishSignOut(), [])
  const userId = state.user?.id
  useEffect(() => {
    if (!userId) return
    showUnread()
    return dismissToasts // whoever signs in next must neither read them nor close them
  }, [userId])
  useEffect(() => {
    if (!userId) return
    const own = { table: 'profiles', filter: `user_id=eq.${userId}` } as const
    // Without a name the feed only says that it stands.
    return watchTable(`own-profile-${userId}`, own, ({ ids }) => (ids ? session.profileChanged() : session.resume()))
  }, [session, userId])
  return <AuthContext value={{ ...state, signOut: async () => (await import('./signOut')).signOut(session) }}>{children}</AuthContext>
}
