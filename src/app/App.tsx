import { lazy, Suspense, useEffect } from 'react'
import { BrowserRouter, useLocation } from 'react-router'
import { SignOutQuestion } from '#/app/account/SignOutQuestion'
import { BackButtonHandler } from '#/app/layout/BackButtonHandler'
import { RemoteConfigGate } from '#/app/remoteConfigGate/RemoteConfigGate'
import { AppErrorBoundary } from '#/app/start/AppErrorBoundary'
import { GlobalErrorLogger } from '#/app/start/GlobalErrorLogger'
import { PortraitOnlyOverlay } from '#/app/start/PortraitOnlyOverlay'
import { scheduleIdle } from '#/core/idle'
import { queryClient } from '#/core/query/queryClient'
import { refetchActiveQueries } from '#/core/query/queryLayer'
import { AuthProvider } from '#/core/session/AuthProvider'
import { PageLoader } from '#/core/ui/PageLoader'
import type { ToastHost as Host } from '#/core/ui/ToastHost'
import { AppRoutes } from './AppRoutes'
import { AttendanceTracker } from './AttendanceTracker'
import { PhoneCare } from './PhoneCare'
import { PostLoginWarmup } from './PostLoginWarmup'
import { PrinterScope } from './PrinterScope'

// Messages wait for their host, so that the first screen does not.
const ToastHost = lazy(loadToastHost)

async function loadToastHost(): Promise<{ default: typeof Host }> {
  await new Promise<void>((resolve) => scheduleIdle(resolve))
  try {
    return { default: (await import('#/core/ui/ToastHost')).ToastHost }
  } catch {
    await new Promise((resolve) => setTimeout(resolve, 5000))
    return loadToastHost()
  }
}

export function App() {
  return (
    <AppErrorBoundary>
      <BrowserRouter>
        <ScrollToTop />
        <FreshLinkReader />
        <GlobalErrorLogger />
        <AuthProvider>
          <PostLoginWarmup />
          <PrinterScope />
          <AttendanceTracker />
          <PhoneCare />
          <BackButtonHandler />
          <RemoteConfigGate />
          <SignOutQuestion />
          <Suspense fallback={<PageLoader />}>
            <AppRoutes />
          </Suspense>
        </AuthProvider>
      </BrowserRouter>
      <Suspense>
        <ToastHost />
      </Suspense>
      <PortraitOnlyOverlay />
    </AppErrorBoundary>
  )
}

function ScrollToTop() {
  const { pathname } = useLocation()
  useEffect(() => {
    window.scrollTo(0, 0)
  }, [pathname])
  return null
}

/** A link of a message may lead to the page that is open: the moment in it tells that its reader wants to see the present state. */
function FreshLinkReader() {
  const moment = new URLSearchParams(useLocation().search).get('_t')
  useEffect(() => {
    if (moment) void refetchActiveQueries(queryClient)
  }, [moment])
  return null
}
