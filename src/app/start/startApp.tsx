import { QueryClientProvider } from '@tanstack/react-query'
import { StrictMode } from 'react'
import { createRoot } from 'react-dom/client'
import { App } from '#/app/App'
import { loadLayout } from '#/app/layout/loadLayout'
import { bootstrapNative } from '#/app/start/bootstrapNative'
import { reloadAfterFailedModule } from '#/app/start/reloadGuard'
import { recordCrash } from '#/core/lifecycle/crashLog'
import { startOfflineEngine } from '#/core/offline/offlineEngine'
import { queryClient } from '#/core/query/queryClient'
import { startQueryLayer } from '#/core/query/queryLayer'
import { readStoredSessionUser } from '#/core/session/storedSession'

/** From the loaded code to the first screen. Nothing here waits, and nothing that fails may keep the screen away. */
export function startApp(root: HTMLElement): void {
  // The frame of the signed-in screens comes while the rest gets ready.
  if (readStoredSessionUser()) loadLayout().catch(() => undefined)

  window.addEventListener('vite:preloadError', (event) => {
    event.preventDefault()
    reloadAfterFailedModule()
  })
  window.addEventListener('unhandledrejection', (event) => {
    console.error('[UNHANDLED_PROMISE]', event.reason)
    event.preventDefault()
  })
  window.addEventListener('error', (event) => console.error('[GLOBAL_ERROR]', event.error ?? event.message))

  bootstrapNative().catch((error) => console.warn('[bootstrapNative]', error))
  startQueryLayer()
  startOfflineEngine(queryClient)

  root.innerHTML = '<div style="display:grid;place-items:center;min-height:100dvh">Yuklanmoqda...</div>'
  try {
    createRoot(root).render(
      <StrictMode>
        <QueryClientProvider client={queryClient}>
          <App />
        </QueryClientProvider>
      </StrictMode>,
    )
  } catch (error) {
    console.error(error)
    recordCrash(error, { fatal: true })
    root.innerHTML =
      '<div style="display:grid;place-items:center;min-height:100dvh;color:#B42735">Xatolik yuz berdi. Sahifani qayta yuklang.</div>'
  }
}
