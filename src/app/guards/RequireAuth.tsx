import type { ReactNode } from 'react'
import { Navigate } from 'react-router'
import { type Access, decideAccess } from '#/app/guards/access'
import { AccountFrozenScreen, AccountPendingScreen, ProfileNotFoundScreen } from '#/app/guards/statusScreens'
import { getRoleHome, type Role } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { PageLoader } from '#/core/ui/PageLoader'

/** Shows its children to approved, active users with one of the roles, and to everybody else what he needs to know. */
export function RequireAuth({ roles, children }: { roles?: readonly Role[]; children: ReactNode }) {
  return <Guarded access={decideAccess(useAuth(), roles)}>{children}</Guarded>
}

/** "/" leads everybody to the home of his role. */
export function RootRedirect() {
  const auth = useAuth()
  return <Guarded access={decideAccess(auth)}>{auth.profile && <Navigate to={getRoleHome(auth.profile.role)} replace />}</Guarded>
}

/** Keeps signed-in users away from signing in and registering. */
export function PublicOnlyRoute({ children }: { children: ReactNode }) {
  const { loading, user } = useAuth()
  if (loading) return <PageLoader />
  return user ? <Navigate to="/" replace /> : children
}

function Guarded({ access, children }: { access: Access; children: ReactNode }) {
  const { profile } = useAuth()
  if ('redirect' in access) return <Navigate to={access.redirect} replace />
  switch (access.show) {
    case 'loader':
      return <PageLoader />
    case 'profileNotFound':
      return <ProfileNotFoundScreen />
    case 'accountPending':
      return profile && <AccountPendingScreen profile={profile} />
    case 'accountFrozen':
      return profile && <AccountFrozenScreen profile={profile} />
    case 'content':
      return children
  }
}
