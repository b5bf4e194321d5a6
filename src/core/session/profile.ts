import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser, sessionStore } from '#/core/backend/storedSession'

const COLUMNS =
  'id, user_id, ism, role, branch_id, avatar_url, status, rejection_reason, employee_status, status_reason, work_start_time' as const

const PROFILE_CACHE_KEY = 'qx:profile:v1'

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

/** As everybody begins. What a release before this one has kept of somebody may lack some of it. */
export const newProfile = {
  id: '',
  user_id: null,
  ism: '',
  role: 'xodim',
  branch_id: null,
  avatar_url: null,
  status: 'approved',
  rejection_reason: null,
  employee_status: 'active',
  status_reason: null,
  work_start_time: '09:00',
} satisfies SessionProfile

/** From whoever is frozen, archived or not approved the backend takes nothing, and answers him with empty lists. */
export const isShutOut = ({ status, employee_status }: Pick<SessionProfile, 'status' | 'employee_status'>): boolean =>
  status !== 'approved' || employee_status !== 'active'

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
    const stored: Partial<SessionProfile> | null = JSON.parse(sessionStore.getItem(PROFILE_CACHE_KEY) ?? 'null')
    return stored && { ...newProfile, ...stored }
  } catch {
    return null
  }
}

export function writeCachedProfile(profile: SessionProfile | null): void {
  if (profile) sessionStore.setItem(PROFILE_CACHE_KEY, JSON.stringify(profile))
  else sessionStore.removeItem(PROFILE_CACHE_KEY)
}

type ProfileRead = { userId: string; at: number }

let readAtStart: ProfileRead | null = null

/** For the session, which then need not read it again. */
export const profileReadAtStart = () => readAtStart

/** The role decides which page comes first: a device that does not know it yet asks before there is a screen. */
export async function learnProfile(userId: string): Promise<SessionProfile | null> {
  const cached = readCachedProfile()
  if (cached?.user_id === userId) return cached
  const at = Date.now()
  const profile = await fetchProfile(userId)
  // Meanwhile he may have signed out.
  if (!profile || readStoredSessionUser()?.id !== userId) return null
  writeCachedProfile(profile)
  readAtStart = { userId, at }
  return profile
}
