import type { QueryClient } from '@tanstack/react-query'
import { sendAttendanceEvents } from './attendanceQueue'
import { executeOutboxOperation } from './executor'
import { OUTBOX_OPERATIONS, onEnqueued } from './outbox'
import { migrateLegacyPendingSales } from './pendingSales'
import { registerOutboxHandler, runOutboxSync, setSyncSuccessListener } from './syncEngine'
import { startSyncTriggers } from './syncTriggers'

let started = false

/** Starts the sending of what was written without a network, once per run. */
export function startOfflineEngine(queryClient: QueryClient): void {
  if (started) return
  started = true
  registerOutboxHandlers()
  // What belongs before a sale must go out with it.
  onEnqueued((kind) => void runOutboxSync(kind === 'CREATE_SALE' ? undefined : kind))
  setSyncSuccessListener(() => void queryClient.invalidateQueries())
  void migrateLegacyPendingSales()
  void startSyncTriggers()
}

export function registerOutboxHandlers(): void {
  for (const kind of OUTBOX_OPERATIONS) registerOutboxHandler(kind, executeOutboxOperation)
  registerOutboxHandler('CREATE_ATTENDANCE', sendAttendanceEvents)
}
