import {
  hasSessionExpired,
  noteExpiredSession,
  readSignedOutUser,
  readStoredSessionUser,
  type SessionUser,
} from '#/core/backend/storedSession'
import { hasPassed } from '#/core/hasPassed'
import { createListeners } from '#/core/listeners'
import { profileReadAtStart, readCachedProfile, type SessionProfile, writeCachedProfile } from './profile'
import type { SessionState } from './useAuth'

const PROFILE_FRESH_MS = 60_000
const SECOND_READ_AFTER_MS = 1000
const LATER_READS_AFTER_MS = 5000

const hasNotSignedOut = (userId: string | null | undefined) => Boolean(userId) && userId !== readSignedOutUser()

type Dependencies = {
  fetchProfile: (userId: string) => Promise<SessionProfile | null>
  /** Runs when the account or its profile is another one, or there is none any more, so that what its predecessor has read can be removed. */
  onAccount: () => void
}

/**
 * Who is signed in on this device. It starts from what the device has stored, so that a start without a network shows the
 * signed-in screens at once, and follows the notices of the backend client from there.
 */
export function createSession({ fetchProfile, onAccount }: Dependencies) {
  const storedUser = readStoredSessionUser()
  const cached = readCachedProfile()
  const ownCached = storedUser && cached?.user_id === storedUser.id ? cached : null

  let state: SessionState = {
    user: storedUser,
    profile: ownCached,
    loading: !ownCached,
    profileLoading: false,
    // The client may have lost the session before anybody could listen.
    hasExpired: !storedUser && (hasSessionExpired() || hasNotSignedOut(cached?.user_id)),
  }
  const listeners = createListeners<SessionState>('session')
  let isAnswered = false
  let isLeaving = false
  let newestLoad = 0
  let loaded = profileReadAtStart()

  function update(change: Partial<SessionState>) {
    state = { ...state, ...change }
    listeners.notify(state)
  }

  const readProfile = (userId: string) =>
    fetchProfile(userId).catch((error: unknown) => {
      console.error('[loadProfileInBackground] failed:', error)
      return null
    })

  async function loadProfile(userId: string) {
    if (loaded?.userId === userId && !hasPassed(PROFILE_FRESH_MS, loaded.at)) return
    loaded = { userId, at: Date.now() }
    const load = ++newestLoad
    if (!state.profile) update({ profileLoading: true })
    let profile = await readProfile(userId)
    for (let reads = 1; load === newestLoad && !profile && !state.profile; reads++) {
      // One lost answer must not tell somebody who signs in that he has no profile.
      if (reads === 2) {
        loaded = null
        writeCachedProfile(null)
        update({ profileLoading: false })
      }
      // The server may be well again in a moment, and the only button on that screen signs out.
      await new Promise((resolve) => setTimeout(resolve, reads === 1 ? SECOND_READ_AFTER_MS : LATER_READS_AFTER_MS))
      if (load === newestLoad) profile = await readProfile(userId)
    }
    if (load !== newestLoad) return
    if (profile) {
      writeCachedProfile(profile)
      onAccount()
    } else loaded = null // the network may be there again in a moment
    update({ profile: profile ?? state.profile, profileLoading: false })
  }

  function signedIn(user: SessionUser) {
    isAnswered = true
    onAccount()
    noteExpiredSession(false)
    const isSame = state.user?.id === user.id
    update({ user: isSame ? state.user : user, profile: isSame ? state.profile : null, loading: false, hasExpired: false })
    void loadProfile(user.id)
  }

  function signedOut() {
    isAnswered = true
    isLeaving = false
    newestLoad++
    loaded = null
    const hasExpired = state.hasExpired || hasNotSignedOut(state.user?.id)
    writeCachedProfile(null)
    noteExpiredSession(hasExpired)
    onAccount()
    update({ user: null, profile: null, loading: false, profileLoading: false, hasExpired })
  }

  return {
    getState: () => state,
    subscribe: listeners.subscribe,

    /** The user signs out: whatever the client reports until then, the screens stay closed. */
    close() {
      isLeaving = true
      update({ loading: true })
    },

    /** The user has signed out, whether or not the client could report it. */
    forget: signedOut,

    /** The user or the network comes back: the director may have approved or blocked him meanwhile. */
    resume() {
      if (!state.user || isLeaving) return
      if (readStoredSessionUser()) void loadProfile(state.user.id)
      else signedOut() // he has cleared the device's data
    },

    /** The director has moved him to another branch, given him another role or blocked him, while he looks at a page. */
    profileChanged() {
      loaded = null
      this.resume()
    },

    /** An empty session is also what the client reports when it could not renew one without a network. */
    notice(event: string, user: SessionUser | null) {
      if (isLeaving) return
      if (user) return signedIn(user)
      if (event === 'SIGNED_OUT') signedOut()
      else if (!readStoredSessionUser()) signedOut()
    },

    /** The client could not say who is signed in. What the device knows holds, and without a profile nobody can go on. */
    noAnswer() {
      if (isAnswered || isLeaving) return
      if (ownCached) update({ loading: false })
      else update({ user: null, profile: null, loading: false, profileLoading: false })
    },

    /** Waiting for the first answer has lasted long enough for an empty screen. */
    stopWaiting() {
      if (state.loading && !isLeaving) update({ loading: false, profileLoading: state.user !== null })
    },

    /** The provider goes away: no late answer may change anything. */
    ignoreRunningLoads() {
      newestLoad++
      loaded = null
    },
  }
}
