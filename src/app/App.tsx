import { Suspense, useEffect } from 'react'
import { BrowserRouter, useLocation } from 'react-router'
import { AppRoutes } from '#/app/AppRoutes'
import { SignOutQuestion } from '#/app/account/SignOutQuestion'
import { BackButtonHandler } from '#/app/layout/BackButtonHandler'
import { PostLoginWarmup } from '#/app/PostLoginWarmup'
import { RemoteConfigGate } from '#/app/remoteConfigGate/RemoteConfigGate'
import { AppErrorBoundary } from '#/app/start/AppErrorBoundary'
import { GlobalErrorLogger } from '#/app/start/GlobalErrorLogger'
import { PortraitOnlyOverlay } from '#/app/start/PortraitOnlyOverlay'
import { AuthProvider } from '#/core/session/AuthProvider'
import { PageLoader } from '#/core/ui/PageLoader'
import { ToastHost } from '#/core/ui/toast'

export function App() {
  return (
    <AppErrorBoundary>
      <BrowserRouter>
        <ScrollToTop />
        <GlobalErrorLogger />
        <AuthProvider>
          <PostLoginWarmup />
          <BackButtonHandler />
          <RemoteConfigGate />
          <SignOutQuestion />
          <Suspense fallback={<PageLoader />}>
            <AppRoutes />
          </Suspense>
        </AuthProvider>
      </BrowserRouter>
      <ToastHost />
      <PortraitOnlyOverlay />
    </AppErrorBoundary>
  )
}

function ScrollToTop() {
  const { pathname } = useLocation()
  useEffect(() => {
    // In braces: newer browsers answer with a promise, which React would take for the effect's clean-up.
    window.scrollTo(0, 0)
  }, [pathname])
  return null
}
