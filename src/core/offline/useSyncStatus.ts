import { useSyncExternalStore } from 'react'
import { refreshOutboxCounts } from './outbox'
import { getSyncStatus, type SyncStatus, subscribeSyncStatus } from './syncStatus'
import { syncNow } from './syncTriggers'

export function useSyncStatus(): SyncStatus & { syncNow: typeof syncNow; refresh: typeof refreshOutboxCounts } {
  const status = useSyncExternalStore(subscribeSyncStatus, getSyncStatus)
  return { ...status, syncNow, refresh: refreshOutboxCounts }
}
