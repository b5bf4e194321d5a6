import { createListeners } from '#/core/listeners'
import { isOnline, subscribeOnline } from './online'

export type SyncStatus = {
  online: boolean
  syncing: boolean
  /** Records that wait to be sent. */
  pending: number
  /** Records that the backend refused and that nobody sends again. */
  conflicts: number
  lastSyncAt: number | null
  /** Records sent since the application started. */
  syncedCount: number
  state: 'offline' | 'syncing' | 'online'
}

type Facts = Omit<SyncStatus, 'state'>

const listeners = createListeners<SyncStatus>('syncStatus')
let status = withState({ online: isOnline(), syncing: false, pending: 0, conflicts: 0, lastSyncAt: null, syncedCount: 0 })

subscribeOnline((online) => updateSyncStatus({ online }))

export function getSyncStatus(): SyncStatus {
  return status
}

export function updateSyncStatus(change: Partial<Facts>): void {
  const next = withState({ ...status, ...change })
  const changed = (Object.keys(next) as (keyof SyncStatus)[]).some((field) => next[field] !== status[field])
  if (!changed) return
  status = next
  listeners.notify(next)
}

export const subscribeSyncStatus = listeners.subscribe

function withState(facts: Facts): SyncStatus {
  const state = !facts.online ? 'offline' : facts.syncing ? 'syncing' : 'online'
  return { ...facts, state }
}
