import { getBackendUrl } from '#/core/backend/remoteConfig'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { createListeners } from '#/core/listeners'

const listeners = createListeners<boolean>('online')
let online = browserIsOnline()
let tracking = false

/** Whether the backend can be reached, as far as is known. */
export function isOnline(): boolean {
  return online
}

export function setOnline(value: boolean): void {
  if (value === online) return
  online = value
  listeners.notify(value)
}

export const subscribeOnline = listeners.subscribe

/** Keeps the flag current for the rest of the run. */
export function startOnlineTracking(): void {
  if (tracking || typeof window === 'undefined') return
  tracking = true
  window.addEventListener('online', () => setOnline(true))
  window.addEventListener('offline', () => setOnline(false))
  onLifecycle((event) => {
    if (event === 'online' || event === 'offline') setOnline(event === 'online')
    if (event === 'resume') void probeBackendHealth()
  })
  // The network may have come back while the application started, before anybody listened.
  if (!online && browserIsOnline()) void probeBackendHealth()
}

let newestProbe = 0

/** Asks the backend itself. Any answer will do: what counts is that one came. */
export async function probeBackendHealth(limitMs = 4000): Promise<boolean> {
  const probe = ++newestProbe
  const reachable = browserIsOnline() && (await answers(getBackendUrl(), limitMs))
  // One that was asked before and still waits knows nothing of the network that has come back.
  if (probe === newestProbe) setOnline(reachable)
  return reachable
}

async function answers(backendUrl: string, limitMs: number): Promise<boolean> {
  if (!backendUrl) return true
  try {
    await fetch(`${backendUrl}/auth/v1/health`, { cache: 'no-store', signal: AbortSignal.timeout(limitMs) })
    return true
  } catch {
    return false
  }
}

function browserIsOnline(): boolean {
  return globalThis.navigator?.onLine ?? true
}
