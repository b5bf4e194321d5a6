import { Suspense } from 'react'
import { Navigate, Route, Routes } from 'react-router'
import { PublicOnlyRoute, RequireAuth, RootRedirect } from '#/app/guards/RequireAuth'
import { loadLayout } from '#/app/layout/loadLayout'
import { isRoleHome } from '#/core/session/roles'
import { RouteLoader } from '#/core/ui/RouteLoader'
import { findPage, registerLazyRoute } from './pages'
import { publicRoutes, redirects, signedInRoutes } from './routes'
import { withRetry } from './withRetry'

const AppLayout = withRetry(loadLayout)
const RoleHome = registerLazyRoute(() => import('./RoleHome').then((module) => ({ default: module.RoleHome })), true)

export function AppRoutes() {
  return (
    <Routes>
      <Route path="/" element={<RootRedirect />} />
      {redirects.map(({ from, to }) => (
        <Route key={from} path={from} element={<Navigate to={to} replace />} />
      ))}
      {publicRoutes.map(({ path, page, signedOutOnly }) => {
        const Page = findPage(page)
        if (!Page) return null
        const element = signedOutOnly ? (
          <PublicOnlyRoute>
            <Page />
          </PublicOnlyRoute>
        ) : (
          <Page />
        )
        return <Route key={path} path={path} element={element} />
      })}
      <Route
        element={
          <RequireAuth>
            <AppLayout />
          </RequireAuth>
        }
      >
        {signedInRoutes.map(({ path, roles, page }) => {
          const Page = findPage(page) ?? (isRoleHome(path) ? RoleHome : undefined)
          if (!Page) return null
          return (
            <Route
              key={path}
              path={path}
              element={
                <RequireAuth roles={roles}>
                  {/* The key shows the loader of the next page at once, instead of the page before it until the code has come. */}
                  <Suspense key={path} fallback={<RouteLoader />}>
                    <Page />
                  </Suspense>
                </RequireAuth>
              }
            />
          )
        })}
      </Route>
      <Route path="*" element={<p className="grid min-h-dvh place-items-center text-ink-3">Sahifa topilmadi</p>} />
    </Routes>
  )
}
