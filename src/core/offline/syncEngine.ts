import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { trackEvent } from '#/core/lifecycle/telemetry'
import { ensureAttendanceDrainOp } from './attendanceQueue'
import { classifySyncError, isPassingFault } from './classifySyncError'
import { isOnline, probeBackendHealth } from './online'
import {
  deleteOutboxRecord,
  listOutboxRecords,
  type OutboxOperation,
  type OutboxPayload,
  type OutboxRecord,
  patchOutboxRecord,
  patchOutboxRecordsIn,
  refreshOutboxCounts,
  setOutboxStatus,
} from './outbox'
import { runAlone } from './syncLock'
import { getSyncStatus, updateSyncStatus } from './syncStatus'

/** Sends one record; fails with the backend's error. */
export type OutboxHandler = (payload: OutboxPayload, record: OutboxRecord) => Promise<void>
export type SyncResult = { sent: number; failed: number; conflicts: number; remaining: number }

const WAITS_MS = [5, 15, 30, 60, 120, 300].map((seconds) => seconds * 1000)
const LONGEST_WAIT_MS = Math.max(...WAITS_MS)
const MOST_ATTEMPTS = 10
const FAILURES_WAITED_FOR = 3
const CALL_LIMIT_MS = 30_000
const LONGEST_ERROR = 400

const handlers = new Map<OutboxOperation, OutboxHandler>()
let running = false
let onRecordsSent: () => void = () => {}

export function registerOutboxHandler(kind: OutboxOperation, handler: OutboxHandler): void {
  handlers.set(kind, handler)
}

export function getOutboxHandler(kind: OutboxOperation): OutboxHandler | undefined {
  return handlers.get(kind)
}

/** Called after every run that sent something. There is one listener; a later one takes its place. */
export function setSyncSuccessListener(listener: () => void): void {
  onRecordsSent = listener
}

/**
 * Sends the records that are due, of all kinds or of one. While another run is at it, here or in another page, or without
 * a network or a signed-in user, it only counts.
 */
export async function runOutboxSync(kind?: OutboxOperation): Promise<SyncResult> {
  if (running || !isOnline()) return onlyCount()
  running = true
  updateSyncStatus({ syncing: true })
  try {
    const account = await signedInAccount()
    const result = account ? await runAlone(() => sendDueRecords(account, kind)) : undefined
    return result ?? (await onlyCount())
  } finally {
    running = false
    updateSyncStatus({ syncing: false })
  }
}

async function onlyCount(): Promise<SyncResult> {
  const { pending, conflicts } = await refreshOutboxCounts()
  return { sent: 0, failed: 0, conflicts, remaining: pending }
}

async function sendDueRecords(account: string, kind?: OutboxOperation): Promise<SyncResult> {
  // Nobody else is sending now, so these were left by a page that died. The backend knows by their id whether it has them.
  await patchOutboxRecordsIn('sending', { status: 'pending' })
  await ensureAttendanceDrainOp()

  const due = new Set((await listDueOutboxRecords()).map(({ id }) => id))
  const records = (await listOutboxRecords()).filter(({ user_id, status }) => (user_id ?? account) === account && status !== 'conflict')
  const leftBehind: OutboxRecord[] = []
  const results = { sent: 0, failed: 0, conflict: 0 }
  for (const record of records) {
    const isItsTurn = due.has(record.id) && (!kind || record.operation_type === kind)
    if (!isItsTurn || leftBehind.some((earlier) => mustWaitFor(record, earlier))) {
      leftBehind.push(record)
      continue
    }
    // The account may have changed or gone since the last record.
    if (!isOnline() || readStoredSessionUser()?.id !== account) break
    const result = await processOutboxRecord(record)
    results[result]++
    if (result !== 'failed') continue
    leftBehind.push(record)
    // When it is the network that failed, no record pays for it with an attempt, and this one is the first again.
    if (!(await probeBackendHealth())) await patchOutboxRecord(record.id, { retry_count: record.retry_count, next_attempt_at: 0 })
  }

  const { pending } = await refreshOutboxCounts()
  updateSyncStatus({ lastSyncAt: Date.now(), syncedCount: getSyncStatus().syncedCount + results.sent })
  if (results.sent > 0) {
    void trackEvent('sync_success', { sent: results.sent, kind: kind ?? 'all' })
    onRecordsSent()
  }
  return { sent: results.sent, failed: results.failed, conflicts: results.conflict, remaining: pending }
}

/** What the backend books into the shift that is open when it arrives: everything that its `book_day` dates. */
const SHIFT_RECORDS: OutboxOperation[] = ['CREATE_EXPENSE']

/**
 * A sale closes the shift of its branch. So it keeps its order with the records of the shift, but a day's takings do not wait longer
 * than some minutes for a record that fails again and again.
 */
function mustWaitFor(record: OutboxRecord, earlier: OutboxRecord): boolean {
  if (earlier.retry_count >= FAILURES_WAITED_FOR || record.branch_id === null || record.branch_id !== earlier.branch_id) return false
  const kinds = [record.operation_type, earlier.operation_type]
  return kinds.includes('CREATE_SALE') && kinds.some((kind) => SHIFT_RECORDS.includes(kind))
}

/** The account whose session can be used, renewed if need be. */
async function signedInAccount(): Promise<string | null> {
  try {
    const { data } = await withTimeout(backendClient.auth.getSession(), 10_000, 'session')
    return data.session?.user.id ?? null
  } catch {
    return null
  }
}

export async function listDueOutboxRecords(now = Date.now()): Promise<OutboxRecord[]> {
  return (await listOutboxRecords()).filter((record) => isDue(record, now) && handlers.has(record.operation_type))
}

function isDue({ status, next_attempt_at }: OutboxRecord, now: number): boolean {
  if (status === 'sending' || status === 'conflict') return false
  const wait = next_attempt_at - now
  // Nothing waits longer than the longest wait, unless the phone's clock was set back meanwhile.
  return wait <= 0 || wait > LONGEST_WAIT_MS
}

export async function processOutboxRecord(record: OutboxRecord): Promise<'sent' | 'conflict' | 'failed'> {
  const handler = handlers.get(record.operation_type)
  if (!handler) return 'failed'
  const isStillThere = await setOutboxStatus(record.id, 'sending')
  if (!isStillThere) return 'failed' // a sign-out has emptied the outbox
  try {
    await withTimeout(handler(record.payload, record), CALL_LIMIT_MS, record.operation_type)
  } catch (error) {
    return settleFailure(record, error)
  }
  await deleteOutboxRecord(record.id)
  return 'sent'
}

async function settleFailure(record: OutboxRecord, error: unknown): Promise<'sent' | 'conflict' | 'failed'> {
  const { resolution, message } = classifySyncError(error, record.operation_type)
  // Once the session is gone the backend refuses whatever comes.
  const isNoVerdict = isPassingFault(error) || !readStoredSessionUser()
  if (resolution === 'retry' || isNoVerdict) return retryLater(record, message, isNoVerdict)
  if (resolution === 'conflict') return keepAsConflict(record, 'conflict', { last_error: message })
  await deleteOutboxRecord(record.id)
  return 'sent'
}

async function retryLater(record: OutboxRecord, message: string, isNoVerdict: boolean): Promise<'conflict' | 'failed'> {
  const failures = record.retry_count + 1
  // A backend that is down for an evening lengthens the waits, but must not cost the sales of that evening.
  const retry_count = isNoVerdict ? Math.min(failures, WAITS_MS.length) : failures
  if (retry_count >= MOST_ATTEMPTS) {
    return keepAsConflict(record, 'max_attempts', { retry_count, last_error: `Ko‘p urinishdan keyin yuborilmadi: ${message}` })
  }
  const next_attempt_at = Date.now() + (WAITS_MS[retry_count - 1] ?? LONGEST_WAIT_MS)
  await patchOutboxRecord(record.id, { status: 'failed', retry_count, next_attempt_at, last_error: message.slice(0, LONGEST_ERROR) })
  return 'failed'
}

async function keepAsConflict(
  { id, operation_type }: OutboxRecord,
  reason: 'conflict' | 'max_attempts',
  { last_error, ...changes }: { last_error: string; retry_count?: number },
): Promise<'conflict'> {
  await patchOutboxRecord(id, { ...changes, status: 'conflict', last_error: last_error.slice(0, LONGEST_ERROR) })
  void trackEvent('sync_failure', { kind: operation_type, reason })
  return 'conflict'
}
