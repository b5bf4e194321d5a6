import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { trackEvent } from '#/core/lifecycle/telemetry'
import { ensureAttendanceDrainOp } from './attendanceQueue'
import { classifySyncError, isPassingFault } from './classifySyncError'
import { isOnline, probeBackendHealth } from './online'
import {
  deleteOutboxRecord,
  isInHand,
  isOf,
  listOutboxRecords,
  listWaitingRecords,
  type OutboxOperation,
  type OutboxPayload,
  type OutboxRecord,
  patchOutboxRecord,
  refreshOutboxCounts,
  setOutboxStatus,
} from './outbox'
import { runAlone } from './syncLock'
import { getSyncStatus, updateSyncStatus } from './syncStatus'

/** Sends one record; fails with the backend's error. */
export type OutboxHandler = (payload: OutboxPayload, record: OutboxRecord) => Promise<void>
/** What its author reads of a refused record, under the backend's reason. */
export type RefusedWords = {
  text: string
  /** In place of the bare reason. */
  title?: string
  /** What he can do about it. */
  action?: { label: string; run: () => Promise<void> }
}
/** The words may depend on what a reader of this role can do. */
export type DescribeRefused = (record: OutboxRecord, role?: string | null) => RefusedWords | Promise<RefusedWords>
export type SyncResult = { sent: number; failed: number; conflicts: number; remaining: number }

const WAITS_MS = [5, 15, 30, 60, 120, 300].map((seconds) => seconds * 1000)
const LONGEST_WAIT_MS = Math.max(...WAITS_MS)
const MOST_ATTEMPTS = 10
const FAILURES_WAITED_FOR = 3
const CALL_LIMIT_MS = 30_000
const LONGEST_ERROR = 400

const handlers = new Map<OutboxOperation, OutboxHandler>()
const descriptions = new Map<OutboxOperation, DescribeRefused>()
let running = false
let onRecordsSettled: () => void = () => {}

export function registerOutboxHandler(kind: OutboxOperation, handler: OutboxHandler, describe?: DescribeRefused): void {
  handlers.set(kind, handler)
  if (describe) descriptions.set(kind, describe)
}

export async function describeRefused(record: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const unnamed = { text: 'Telefonda kiritilgan yozuv saqlanmadi.' }
  try {
    return (await descriptions.get(record.operation_type)?.(record, role)) ?? unnamed
  } catch (error) {
    logFailure('describeRefused', error)
    return unnamed
  }
}

/** How a refused record's words end: what may be in the books already must not be entered once more. */
export const notWritten = (record: OutboxRecord) => (record.may_be_stored ? "yozilmagan bo'lishi mumkin" : 'yozilmadi')

export function getOutboxHandler(kind: OutboxOperation): OutboxHandler | undefined {
  return handlers.get(kind)
}

/** Called after every run that sent something or met a refusal: the screens no longer show what is true. There is one listener. */
export function setSyncSuccessListener(listener: () => void): void {
  onRecordsSettled = listener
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
  await ensureAttendanceDrainOp()
  const now = Date.now()
  const records = (await listOutboxRecords()).filter((record) => isOf(account, record) && record.status !== 'conflict')
  const leftBehind: OutboxRecord[] = []
  const results = { sent: 0, failed: 0, conflict: 0 }
  for (const record of records) {
    // Nobody else is sending now, so a record that is marked as being sent was left by a page that died. The backend knows by its id
    // whether it has it.
    const isItsTurn = hasWaited(record, now) && !isInHand(record.id) && (!kind || record.operation_type === kind)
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
    if (!(await probeBackendHealth())) await note(record.id, { retry_count: record.retry_count, next_attempt_at: 0 })
  }

  const { pending } = await refreshOutboxCounts()
  updateSyncStatus({ lastSyncAt: Date.now(), syncedCount: getSyncStatus().syncedCount + results.sent })
  if (results.sent > 0) void trackEvent('sync_success', { sent: results.sent, kind: kind ?? 'all' })
  if (results.sent + results.conflict > 0) onRecordsSettled()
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

/** Whether the record must not be sent yet, because one that belongs before it is still on the device. */
export async function isHeldUp(id: string): Promise<boolean> {
  const records = await listWaitingRecords()
  const index = records.findIndex((record) => record.id === id)
  const record = records[index]
  return record !== undefined && records.slice(0, index).some((earlier) => mustWaitFor(record, earlier))
}

/** For records of the shift that are never kept on the device: whether one that is sent now would overtake a sale of its branch. */
export async function isSaleWaiting(branchId: string): Promise<boolean> {
  const sales = await listWaitingRecords('CREATE_SALE')
  return sales.some((sale) => sale.branch_id === branchId && sale.retry_count < FAILURES_WAITED_FOR)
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
  return (await listOutboxRecords()).filter((record) => !['sending', 'conflict'].includes(record.status) && hasWaited(record, now))
}

function hasWaited({ operation_type, next_attempt_at }: OutboxRecord, now: number): boolean {
  if (!handlers.has(operation_type)) return false
  const wait = next_attempt_at - now
  // Nothing waits longer than the longest wait, unless the phone's clock was set back meanwhile.
  return wait <= 0 || wait > LONGEST_WAIT_MS
}

export async function processOutboxRecord(record: OutboxRecord): Promise<'sent' | 'conflict' | 'failed'> {
  const handler = handlers.get(record.operation_type)
  if (!handler) return 'failed'
  // A full device cannot note it, and the record goes out all the same.
  const isStillThere = await setOutboxStatus(record.id, 'sending').catch(() => true)
  if (!isStillThere) return 'failed' // a sign-out has emptied the outbox
  try {
    await withTimeout(handler(record.payload, record), CALL_LIMIT_MS, record.operation_type)
  } catch (error) {
    return settleFailure(record, error)
  }
  await forget(record)
  return 'sent'
}

/** What fails here only costs another attempt, which the backend knows by the record's id. */
const note = (id: string, changes: Partial<OutboxRecord>) =>
  patchOutboxRecord(id, changes).catch((error) => logFailure('outbox note', error))
const forget = ({ id }: OutboxRecord) => deleteOutboxRecord(id).catch((error) => logFailure('outbox delete', error))

/** Once its author's session is gone the backend refuses whatever comes. */
function isWithoutVerdict(record: OutboxRecord, error: unknown): boolean {
  const signedIn = readStoredSessionUser()?.id
  return isPassingFault(error) || !signedIn || !isOf(signedIn, record)
}

/** The backend will never take the record. */
export const isRefusal = (record: OutboxRecord, error: unknown): boolean =>
  classifySyncError(error, record.operation_type).resolution === 'conflict' && !isWithoutVerdict(record, error)

async function settleFailure(record: OutboxRecord, error: unknown): Promise<'sent' | 'conflict' | 'failed'> {
  const { resolution, message } = classifySyncError(error, record.operation_type)
  const isNoVerdict = isWithoutVerdict(record, error)
  if (resolution === 'retry' || isNoVerdict) return retryLater(record, message, isNoVerdict)
  if (resolution === 'conflict') {
    // Who has been moved to another branch may neither write there any more nor look whether an earlier attempt has arrived.
    const mayBeStored = (record.may_be_stored || record.status === 'sending') && (error as { code?: string }).code === '42501'
    return keepAsConflict(record, 'conflict', { last_error: message, may_be_stored: mayBeStored })
  }
  await forget(record)
  return 'sent'
}

async function retryLater(record: OutboxRecord, message: string, isNoVerdict: boolean): Promise<'conflict' | 'failed'> {
  const failures = record.retry_count + 1
  // A backend that is down for an evening lengthens the waits, but must not cost the sales of that evening. Nor can the record be given
  // up that only says "send the attendance".
  const goesOn = isNoVerdict || record.payload.mode === 'attendance'
  const retry_count = goesOn ? Math.min(failures, WAITS_MS.length) : failures
  if (retry_count >= MOST_ATTEMPTS) {
    return keepAsConflict(record, 'max_attempts', { retry_count, last_error: `Ko‘p urinishdan keyin yuborilmadi: ${message}` })
  }
  const next_attempt_at = Date.now() + (WAITS_MS[retry_count - 1] ?? LONGEST_WAIT_MS)
  const may_be_stored = record.may_be_stored || isNoVerdict
  await note(record.id, { status: 'failed', retry_count, next_attempt_at, may_be_stored, last_error: message.slice(0, LONGEST_ERROR) })
  return 'failed'
}

async function keepAsConflict(
  { id, operation_type }: OutboxRecord,
  reason: 'conflict' | 'max_attempts',
  { last_error, ...changes }: { last_error: string; retry_count?: number; may_be_stored?: boolean },
): Promise<'conflict'> {
  await note(id, { ...changes, status: 'conflict', last_error: last_error.slice(0, LONGEST_ERROR) })
  void trackEvent('sync_failure', { kind: operation_type, reason })
  return 'conflict'
}
