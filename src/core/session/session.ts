import { type Profile, readCachedProfile, writeCachedProfile } from './profile'
import { deleteFormDrafts, readStoredSessionUser, type SessionUser } from './storedSession'
import type { SessionState } from './useAuth'

const PROFILE_FRESH_MS = 60_000

type Dependencies = {
  fetchProfile: (userId: string) => Promise<Profile | null>
  /** Another account than the last one uses this device: its predecessor's data must be gone before anything loads. */
  onNewAccount: () => void
}

/**
 * Who is signed in on this device. It starts from what the device has stored, so that a start without a network shows the
 * signed-in screens at once, and follows the notices of the backend client from there.
 */
export function createSession({ fetchProfile, onNewAccount }: Dependencies) {
  const storedUser = readStoredSessionUser()
  const cached = readCachedProfile()
  const ownCached = storedUser && cached?.user_id === storedUser.id ? cached : null

  let state: SessionState = { user: storedUser, profile: ownCached, loading: !ownCached, profileLoading: false }
  const listeners = new Set<() => void>()
  // What the query cache restored at the start belongs to the stored account.
  let lastAccount = storedUser?.id
  let isAnswered = false
  let newestLoad = 0
  let loaded: { userId: string; at: number } | null = null

  function update(change: Partial<SessionState>) {
    state = { ...state, ...change }
    for (const listener of listeners) listener()
  }

  async function loadProfile(userId: string) {
    if (loaded?.userId === userId && Date.now() - loaded.at < PROFILE_FRESH_MS) return
    loaded = { userId, at: Date.now() }
    const load = ++newestLoad
    if (!state.profile) update({ profileLoading: true })
    const profile = await fetchProfile(userId).catch((error: unknown) => {
      console.error('[loadProfileInBackground] failed:', error)
      return null
    })
    if (load !== newestLoad) return
    if (profile || !state.profile) writeCachedProfile(profile)
    update({ profile: profile ?? state.profile, profileLoading: false })
  }

  function signedIn(user: SessionUser) {
    isAnswered = true
    if (user.id !== lastAccount) onNewAccount()
    lastAccount = user.id
    const isSame = state.user?.id === user.id
    update({ user: isSame ? state.user : user, profile: isSame ? state.profile : null, loading: false })
    void loadProfile(user.id)
  }

  function signedOut() {
    isAnswered = true
    newestLoad++
    loaded = null
    writeCachedProfile(null)
    update({ user: null, profile: null, loading: false, profileLoading: false })
  }

  return {
    getState: () => state,

    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => void listeners.delete(listener)
    },

    /** An empty session is also what the client reports when it could not renew one without a network. */
    notice(event: string, user: SessionUser | null) {
      if (user) return signedIn(user)
      if (event === 'SIGNED_OUT') deleteFormDrafts()
      if (event === 'SIGNED_OUT' || !readStoredSessionUser()) signedOut()
    },

    /** The client could not say who is signed in. What the device knows holds, and without a profile nobody can go on. */
    noAnswer() {
      if (isAnswered) return
      if (ownCached) update({ loading: false })
      else update({ user: null, profile: null, loading: false, profileLoading: false })
    },

    /** Waiting for the first answer has lasted long enough for an empty screen. */
    stopWaiting() {
      if (state.loading) update({ loading: false, profileLoading: state.user !== null })
    },

    /** The provider goes away: no late answer may change anything. */
    ignoreRunningLoads() {
      newestLoad++
      loaded = null
    },

    /** The user signed out himself, and nothing of his is left: the next sign-in begins anew, whoever it is. */
    forget() {
      deleteFormDrafts()
      signedOut()
      lastAccount = undefined
    },
  }
}
