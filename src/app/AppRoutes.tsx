import { Suspense } from 'react'
import { Navigate, Route, Routes } from 'react-router'
import { PublicOnlyRoute, RequireAuth, RootRedirect } from '#/app/guards/RequireAuth'
import { loadLayout } from '#/app/layout/loadLayout'
import { PageArrival } from '#/app/layout/PageArrival'
import { RouteLoader } from '#/core/ui/RouteLoader'
import { findPage, withoutFlash } from './pages'
import { publicRoutes, redirects, signedInRoutes } from './routes'
import { withRetry } from './withRetry'

const AppLayout = withoutFlash(loadLayout, withRetry(loadLayout))

export function AppRoutes() {
  return (
    <Routes>
      <Route path="/" element={<RootRedirect />} />
      {redirects.map(({ from, to }) => (
        <Route key={from} path={from} element={<Navigate to={to} replace />} />
      ))}
      {publicRoutes.map(({ path, page, signedOutOnly }) => {
        const Page = findPage(page)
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
          const Page = findPage(page)
          return (
            <Route
              key={path}
              path={path}
              element={
                <RequireAuth roles={roles}>
                  {/* The key shows the loader of the next page at once, instead of the page before it until the code has come. */}
                  <Suspense key={path} fallback={<RouteLoader />}>
                    <Page />
                    <PageArrival />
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
