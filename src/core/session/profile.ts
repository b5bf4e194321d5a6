import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { logFailure, withTimeout } from '#/core/backend/requests'

const COLUMNS =
  'id, user_id, ism, role, branch_id, avatar_url, status, rejection_reason, employee_status, status_reason, work_start_time' as const

export const PROFILE_CACHE_KEY = 'qx:profile:v1'

type ProfileRow = Database['public']['Tables']['profiles']['Row']

/** What the session knows of the signed-in user's own row of `profiles`. */
export type SessionProfile = Pick<
  ProfileRow,
  | 'id'
  | 'user_id'
  | 'ism'
  | 'role'
  | 'branch_id'
  | 'avatar_url'
  | 'status'
  | 'rejection_reason'
  | 'employee_status'
  | 'status_reason'
  | 'work_start_time'
>

/** Null for "no row" and for "could not be read" alike: either way a profile that is already held stays the best known. */
export async function fetchProfile(userId: string): Promise<SessionProfile | null> {
  try {
    const read = backendClient.from('profiles').select(COLUMNS).eq('user_id', userId).maybeSingle()
    const { data, error } = await withTimeout(read, 10_000, 'fetchProfile')
    if (error) throw error
    return data
  } catch (error) {
    logFailure('fetchProfile', error)
    return null
  }
}

export function readCachedProfile(): SessionProfile | null {
  try {
    return JSON.parse(localStorage.getItem(PROFILE_CACHE_KEY) ?? 'null')
  } catch {
    return null
  }
}

export function writeCachedProfile(profile: SessionProfile | null): void {
  try {
    if (profile) localStorage.setItem(PROFILE_CACHE_KEY, JSON.stringify(profile))
    else localStorage.removeItem(PROFILE_CACHE_KEY)
  } catch {
    // Without storage the next start reads the profile from the backend.
  }
}
