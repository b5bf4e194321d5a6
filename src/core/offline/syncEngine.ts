import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { trackEvent } from '#/core/lifecycle/telemetry'
import { ensureAttendanceDrainOp } from './attendanceQueue'
import { isOnline, probeBackendHealth } from './online'
import {
  deleteOutboxRecord,
  isInHand,
  isOf,
  listOutboxRecords,
  listOwnRecords,
  type OutboxOperation,
  type OutboxPayload,
  type OutboxRecord,
  patchOutboxRecord,
  refreshOutboxCounts,
  setOutboxStatus,
} from './outbox'
import { type DescribeRefused, setRefusedWords } from './refusedWords'
import { hasWaited, isAuthorShutOut, judgeFailure } from './retryRules'
import { mustWaitFor } from './shiftOrder'
import { runAlone } from './syncLock'
import { getSyncStatus, updateSyncStatus } from './syncStatus'

/** Sends one record; fails with the backend's error. */
type OutboxHandler = (payload: OutboxPayload, record: OutboxRecord) => Promise<void>
export type SyncResult = { sent: number; failed: number; conflicts: number; remaining: number }

const CALL_LIMIT_MS = 30_000

const handlers = new Map<OutboxOperation, OutboxHandler>()
let running = false
let onRecordsSettled: () => void = () => {}

export function registerOutboxHandler(kind: OutboxOperation, handler: OutboxHandler, describe?: DescribeRefused): void {
  handlers.set(kind, handler)
  if (describe) setRefusedWords(kind, describe)
}

type TellKept = (payload: OutboxPayload) => Promise<void>
const tellers = new Map<OutboxOperation, TellKept>()

/** Registers how its author hears that a record was kept although its page was closed at the tap: he would enter it once more. */
export const onFoundKept = (kind: OutboxOperation, tell: TellKept): void => void tellers.set(kind, tell)

let telling: Promise<void> | undefined

async function tellWhatWasKept(): Promise<void> {
  for (const record of await listOwnRecords()) {
    const tell = tellers.get(record.operation_type)
    const isOfThisPage = record.updated_at >= performance.timeOrigin
    if (!tell || !record.is_untold || isOfThisPage) continue
    await tell(record.payload) // first: its code may not load on a bad network
    await patchOutboxRecord(record.id, { is_untold: false })
  }
}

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
  telling ??= tellWhatWasKept().catch((error) => logFailure('tellWhatWasKept', error))
  await telling
  telling = undefined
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
    const isItsTurn = isDue(record, now) && !isInHand(record.id) && (!kind || record.operation_type === kind)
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
    if ((await probeBackendHealth()) && !(await isAuthorShutOut(record))) continue
    // No record pays with an attempt for a lost network, or for an author who is frozen. This one is the first again.
    await note(record.id, { retry_count: record.retry_count, next_attempt_at: 0 })
    break
  }

  const { pending } = await refreshOutboxCounts()
  updateSyncStatus({ lastSyncAt: Date.now(), syncedCount: getSyncStatus().syncedCount + results.sent })
  if (results.sent > 0) void trackEvent('sync_success', { sent: results.sent, kind: kind ?? 'all' })
  if (results.sent + results.conflict > 0) onRecordsSettled()
  return { sent: results.sent, failed: results.failed, conflicts: results.conflict, remaining: pending }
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
  return (await listOutboxRecords()).filter((record) => !['sending', 'conflict'].includes(record.status) && isDue(record, now))
}

const isDue = (record: OutboxRecord, now: number): boolean => handlers.has(record.operation_type) && hasWaited(record, now)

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

async function settleFailure(record: OutboxRecord, error: unknown): Promise<'sent' | 'conflict' | 'failed'> {
  const judged = await judgeFailure(record, error)
  if (judged.result === 'sent') await forget(record)
  else await note(record.id, judged.changes)
  if (judged.result === 'conflict') void trackEvent('sync_failure', { kind: record.operation_type, reason: judged.reason })
  return judged.result
}
