import { backendClient } from '#/core/backend/client'
import { logFailure } from '#/core/backend/requests'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { showWaitingAttendance } from './attendanceQueue'
import { isOnline, probeBackendHealth, startOnlineTracking, subscribeOnline } from './online'
import { patchOutboxRecordsIn, refreshOutboxCounts } from './outbox'
import { runOutboxSync, type SyncResult } from './syncEngine'
import { getSyncStatus, subscribeSyncStatus, updateSyncStatus } from './syncStatus'

const SYNC_INTERVAL_MS = 60_000

let started = false

/** Sends what waits: now, whenever the network or the user comes back, and every minute. Stays on for the rest of the run. */
export async function startSyncTriggers(): Promise<void> {
  if (started || typeof window === 'undefined') return
  started = true
  startOnlineTracking()
  updateSyncStatus({ online: isOnline() })
  subscribeOnline((online) => {
    if (online) void runOutboxSync()
  })
  onLifecycle((event) => {
    if (event === 'resume' || event === 'online') void runOutboxSync()
    if (event === 'pause') void refreshOutboxCounts()
  })
  backendClient.auth.onAuthStateChange((event) => {
    // The network may be back for some seconds before the session can be renewed, and a run sends nothing until then.
    if (event === 'TOKEN_REFRESHED') void runOutboxSync()
  })
  setInterval(() => void syncOnTime(), SYNC_INTERVAL_MS)
  await showWaitingAttendance()
  await runOutboxSync()
}

async function syncOnTime(): Promise<void> {
  // A backend that was out of reach for a while comes back without any notice from the phone. The flag then starts a run.
  if (!isOnline()) await probeBackendHealth()
  else await runOutboxSync()
}

/** The user asks for it: also sends what would still wait after a failure. */
export async function syncNow(): Promise<SyncResult> {
  await probeBackendHealth()
  await patchOutboxRecordsIn('failed', { next_attempt_at: Date.now() }).catch((error) => logFailure('syncNow', error))
  return runOutboxSync()
}

export async function untilSyncEnds(): Promise<void> {
  if (!getSyncStatus().syncing) return
  await new Promise<void>((ended) => {
    const stop = subscribeSyncStatus(({ syncing }) => {
      if (syncing) return
      stop()
      ended()
    })
  })
}

/** Sends all that waits for the signed-in account, and answers how many records are left. */
export async function sendAllNow(): Promise<number> {
  // While a run is at it, another call only counts; and finding the network again starts one by itself.
  await untilSyncEnds()
  await syncNow()
  await untilSyncEnds()
  return (await refreshOutboxCounts()).pending
}
