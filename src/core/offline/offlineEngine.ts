import type { QueryClient } from '@tanstack/react-query'
import { sendAttendanceEvents } from './attendanceQueue'
import { executeOutboxOperation } from './executor'
import { type OutboxOperation, onEnqueued } from './outbox'
import { migrateLegacyPendingSales } from './pendingSales'
import { registerOutboxHandler, runOutboxSync, setSyncSuccessListener } from './syncEngine'
import { startSyncTriggers } from './syncTriggers'

const WRITES: OutboxOperation[] = [
  'CREATE_SALE',
  'CREATE_EXPENSE',
  'CREATE_DEBT',
  'CREATE_DEBT_PAYMENT',
  'CREATE_SUPPLIER_PAYMENT',
  'CREATE_SUPPLIER_RETURN',
  'CREATE_REQUEST',
  'CREATE_BONUS',
  'CREATE_TRANSFER',
]

let started = false

/** Starts the sending of what was written without a network, once per run. */
export function startOfflineEngine(queryClient: QueryClient): void {
  if (started) return
  started = true
  registerOutboxHandlers()
  onEnqueued((kind) => void runOutboxSync(kind))
  setSyncSuccessListener(() => void queryClient.invalidateQueries())
  void migrateLegacyPendingSales()
  void startSyncTriggers()
}

export function registerOutboxHandlers(): void {
  for (const kind of WRITES) registerOutboxHandler(kind, executeOutboxOperation)
  registerOutboxHandler('CREATE_ATTENDANCE', sendAttendanceEvents)
}
