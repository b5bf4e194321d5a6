import type { Query, QueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { hasPassed } from '#/core/hasPassed'
import { type LifecycleEvent, onLifecycle } from '#/core/lifecycle/lifecycle'
import { startQueryCachePersistence } from './persistence'
import { queryClient } from './queryClient'

const REFETCH_PAUSE_MS = 15_000

/** Once per run, at the start of the application. Done when the answers of the last run are back. */
export function startQueryLayer(): Promise<void> {
  onLifecycle(refetchOnReturn(queryClient))
  backendClient.auth.onAuthStateChange((event) => {
    // The network may be back for some seconds before the session can be renewed, and what is read until then fails.
    if (event === 'TOKEN_REFRESHED') void queryClient.refetchQueries({ type: 'active', predicate: ({ state }) => state.status === 'error' })
  })
  return startQueryCachePersistence(queryClient)
}

/** Reads the screen again when the user or the network comes back, but not at every short switch between applications. */
export function refetchOnReturn(client: QueryClient, now = Date.now) {
  let lastRefetch = 0
  return (event: LifecycleEvent): void => {
    if (event !== 'resume' && event !== 'online') return
    if (!hasPassed(REFETCH_PAUSE_MS, lastRefetch, now())) return
    lastRefetch = now()
    void refetchActiveQueries(client)
  }
}

export function refetchActiveQueries(client: QueryClient): Promise<void> {
  // Of a long list that no screen shows, the phone may have slept through the changes.
  const predicate = (query: Query) => query.isActive() || query.meta?.renewRows !== undefined
  // A read that is already on its way brings the present state: asking twice would only cost the user's traffic.
  return client.invalidateQueries({ predicate }, { cancelRefetch: false })
}
