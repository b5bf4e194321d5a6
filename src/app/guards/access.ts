import { getRoleHome, isRole, type Role } from '#/core/session/roles'
import type { AuthContextValue } from '#/core/session/useAuth'

export type Access = { show: 'loader' | 'profileNotFound' | 'accountPending' | 'accountFrozen' | 'content' } | { redirect: string }

const STOPPED_STATUSES = ['frozen', 'archived', 'deleted']

/** What a signed-in route shows. The first rule that applies wins. */
export function decideAccess(
  { loading, user, profile, profileLoading }: Pick<AuthContextValue, 'loading' | 'user' | 'profile' | 'profileLoading'>,
  roles?: readonly Role[],
): Access {
  if (loading) return { show: 'loader' }
  if (!user) return { redirect: '/login' }
  if (!profile) return { show: profileLoading ? 'loader' : 'profileNotFound' }
  if (profile.status && profile.status !== 'approved') return { show: 'accountPending' }
  if (STOPPED_STATUSES.includes(profile.employee_status ?? '')) return { show: 'accountFrozen' }
  // An unknown role has no home to go to.
  if (!isRole(profile.role)) return { show: 'profileNotFound' }
  if (roles && !roles.includes(profile.role)) return { redirect: getRoleHome(profile.role) }
  return { show: 'content' }
}
