import { useEffect } from 'react'
import { logFailure } from '#/core/backend/requests'

/** Writes what nobody caught to the console, while the application is on screen. */
export function GlobalErrorLogger() {
  useEffect(() => {
    const onError = (event: ErrorEvent) => logFailure('window.error', event.error ?? event.message)
    const onRejection = (event: PromiseRejectionEvent) => logFailure('unhandledrejection', event.reason)
    window.addEventListener('error', onError)
    window.addEventListener('unhandledrejection', onRejection)
    return () => {
      window.removeEventListener('error', onError)
      window.removeEventListener('unhandledrejection', onRejection)
    }
  }, [])
  return null
}
