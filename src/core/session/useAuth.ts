import { createContext, useContext } from 'react'
import type { SessionUser } from '#/core/backend/storedSession'
import type { SessionProfile } from './profile'

export type SessionState = {
  user: SessionUser | null
  profile: SessionProfile | null
  /** The stored session has not been looked at yet. */
  loading: boolean
  /** Somebody is signed in, and his first profile is on its way. */
  profileLoading: boolean
  /** Nobody is signed in, because a session ended without its user's doing. */
  hasExpired: boolean
}

/** `failure`: what could not be told to the backend. The user is signed out of this device all the same. */
export type SignOutResult = { signedOut: true; failure?: unknown } | { signedOut: false }

export type AuthContextValue = SessionState & { signOut: () => Promise<SignOutResult> }

export const AuthContext = createContext<AuthContextValue>({
  user: null,
  profile: null,
  loading: true,
  profileLoading: false,
  hasExpired: false,
  signOut: async () => ({ signedOut: false }),
})

export const useAuth = (): AuthContextValue => useContext(AuthContext)
