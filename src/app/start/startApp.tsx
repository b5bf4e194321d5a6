import { QueryClientProvider } from '@tanstack/react-query'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { App } from '#/app/App'
import { loadLayout } from '#/app/layout/loadLayout'
import { preloadPath } from '#/app/pages'
import { withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { recordCrash } from '#/core/lifecycle/crashLog'
import { openStartFeed } from '#/core/query/openStartFeed'
import { startQueryCachePersistence } from '#/core/query/persistence'
import { queryClient } from '#/core/query/queryClient'
import { startQueryLayer } from '#/core/query/queryLayer'
import { learnProfile } from '#/core/session/profile'
import { getRoleHome } from '#/core/session/roles'
import { isAndroidApp } from '#/device/platform'
import { bootstrapNative } from './bootstrapNative'
import { keepDrawing } from './keepDrawing'
import { reloadAfterThaw } from './reloadGuard'

const FIRST_PAGE_LIMIT_MS = 3000
const KEPT_ANSWERS_LIMIT_MS = 500

/** From the loaded code to the first screen. Nothing that fails may keep the screen away. */
export function startApp(root: HTMLElement): void {
  const user = readStoredSessionUser()
  const firstPage = user && preloadFirstPage(user.id)

  window.addEventListener('unhandledrejection', (event) => {
    console.error('[UNHANDLED_PROMISE]', event.reason)
    event.preventDefault()
  })
  window.addEventListener('error', (event) => console.error('[GLOBAL_ERROR]', event.error ?? event.message))
  window.addEventListener('pageshow', reloadAfterThaw)
  keepDrawing()

  bootstrapNative().catch((error) => console.warn('[bootstrapNative]', error))
  if (isAndroidApp()) deleteOldShareFiles().catch(() => undefined)
  const keptAnswers = withTimeout(startQueryLayer(), KEPT_ANSWERS_LIMIT_MS, 'keptAnswers').catch(() => undefined)

  // What the error boundary cannot catch takes the whole page away.
  const onUncaughtError = (error: unknown) => {
    console.error(error)
    void recordCrash(error, { fatal: true })
    showFailure(root)
  }
  const render = () =>
    createRoot(root, { onUncaughtError }).render(
      <StrictMode>
        <QueryClientProvider client={queryClient}>
          <App />
        </QueryClientProvider>
      </StrictMode>,
    )
  // The frame, the page and its last figures appear together; a slow network shows the application's own loader instead.
  if (firstPage) withTimeout(Promise.all([firstPage, keptAnswers]), FIRST_PAGE_LIMIT_MS, 'firstPage').then(render, render)
  else render()
}

/** The code that a signed-in user sees first. The sign-in page is already here. */
async function preloadFirstPage(userId: string): Promise<void> {
  openStartFeed()
  const layout = loadLayout()
  const profile = await learnProfile(userId)
  void startQueryCachePersistence(queryClient) // it may have begun without his role
  // Known beforehand, the way to the home needs no picture of its own.
  if (profile && window.location.pathname === '/') window.history.replaceState(null, '', getRoleHome(profile.role))
  await Promise.allSettled([layout, preloadPath(window.location.pathname)])
}

async function deleteOldShareFiles() {
  const { cleanupShareCache } = await import('#/core/files/shareFolder')
  await cleanupShareCache()
}

/** Without the application's own code and styles, which may be what failed. */
function showFailure(root: HTMLElement) {
  const style = 'display:grid;place-items:center;min-height:100dvh;padding:24px;text-align:center;color:#B42735'
  root.innerHTML = `<div style="${style}">Xatolik yuz berdi. Sahifani qayta yuklang.</div>`
}
