import { type ReactNode, Suspense, useEffect } from 'react'
import { Navigate } from 'react-router'
import { loadLayout } from '#/app/layout/loadLayout'
import { withRetry } from '#/app/withRetry'
import { scheduleIdle } from '#/core/idle'
import { getRoleHome, type Role } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { PageLoader } from '#/core/ui/PageLoader'
import { type Access, decideAccess } from './access'

// Few ever see it, so the sign-in page comes without it.
const NoAccessScreen = withRetry(async () => ({ default: (await import('./NoAccessScreen')).NoAccessScreen }))

/** Shows its children to approved, active users with one of the roles, and to everybody else what he needs to know. */
export function RequireAuth({ roles, children }: { roles?: readonly Role[]; children: ReactNode }) {
  return <Guarded access={decideAccess(useAuth(), roles)}>{children}</Guarded>
}

/** "/" leads everybody to the home of his role. */
export function RootRedirect() {
  const auth = useAuth()
  return <Guarded access={decideAccess(auth)}>{auth.profile && <Redirect to={getRoleHome(auth.profile.role)} />}</Guarded>
}

/** Keeps signed-in users away from signing in and registering. */
export function PublicOnlyRoute({ children }: { children: ReactNode }) {
  const { loading, user } = useAuth()
  // Who signs in sees the frame next.
  useEffect(() => scheduleIdle(() => loadLayout().catch(() => undefined)), [])
  // Without a stored session there is nobody to wait for.
  if (loading && user) return <PageLoader />
  return user ? <Redirect to="/" /> : children
}

/** The router keeps what is on screen until the next page has arrived, so there has to be something. */
function Redirect({ to }: { to: string }) {
  return (
    <>
      <PageLoader />
      <Navigate to={to} replace />
    </>
  )
}

function Guarded({ access, children }: { access: Access; children: ReactNode }) {
  if ('redirect' in access) return <Redirect to={access.redirect} />
  switch (access.show) {
    case 'loader':
      return <PageLoader />
    case 'profileNotFound':
    case 'accountPending':
    case 'accountFrozen':
      return (
        <Suspense fallback={<PageLoader />}>
          <NoAccessScreen />
        </Suspense>
      )
    case 'content':
      return children
  }
}
