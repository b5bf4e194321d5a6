import type { Database } from '#/core/backend/database'
import { logFailure } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { runInStore } from '#/core/localDatabase'
import { uuid } from '#/core/uuid'
import { noteError } from './classifySyncError'
import { isOnline, probeBackendHealth } from './online'
import { showRefusedRecords } from './refusedRecords'
import { updateSyncStatus } from './syncStatus'

export const OUTBOX_OPERATIONS = [
  'CREATE_SALE',
  'CREATE_EXPENSE',
  'CREATE_DEBT',
  'CREATE_DEBT_PAYMENT',
  'CREATE_SUPPLIER_PAYMENT',
  'CREATE_SUPPLIER_RETURN',
  'CREATE_ATTENDANCE',
  'CREATE_REQUEST',
  'CREATE_BONUS',
  'CREATE_TRANSFER',
] as const
export type OutboxOperation = (typeof OUTBOX_OPERATIONS)[number]

/** "conflict": the backend refused the record, or it failed too often. Nobody sends it again; it is shown to its author until he closes it. */
export type OutboxStatus = 'pending' | 'sending' | 'failed' | 'conflict'

type Tables = Database['public']['Tables']
/** A new row. The compiler sees to its columns: the backend would refuse a wrong one only when the network is back. */
type NewRow = { [Table in keyof Tables]: { mode: 'insert'; table: Table; row: Tables[Table]['Insert'] } }[keyof Tables]

/** Stands for all waiting attendance events, or for one that the backend refused: then it says which, and when the button was pressed. */
export type AttendancePayload = { mode: 'attendance'; refused?: { type: 'check_in' | 'check_out'; at: string } }

export type OutboxPayload = NewRow | { mode: 'rpc'; fn: string; args: Record<string, unknown> } | AttendancePayload

export type OutboxRecord = {
  /** Goes to the backend as `client_event_id`, which keeps a second sending from making a second row. */
  id: string
  operation_type: OutboxOperation
  entity_id: string | null
  payload: OutboxPayload
  user_id: string | null
  branch_id: string | null
  dedupe_key: string | null
  status: OutboxStatus
  retry_count: number
  next_attempt_at: number
  last_error: string | null
  /** The backend's, of the same failure: it tells for whom the words are meant. */
  error_code?: string
  /** An attempt got no answer, so the backend may have the record. */
  may_be_stored?: boolean
  /** Its author has not read yet that it is kept. */
  is_untold?: boolean
  created_at: number
  updated_at: number
}

type OutboxOptions = {
  id?: string
  entityId?: string | null
  /** While a record of the same author, kind and key waits, another one is not added. */
  dedupeKey?: string | null
  /** The id of the waiting record whose place this one takes: its author has entered it anew. */
  corrects?: string
  userId?: string | null
  branchId?: string | null
  /** Its screen has sent it and got no answer. */
  mayBeStored?: boolean
  /** Its author has not read yet that it is kept. */
  isUntold?: boolean
}

/**
 * What somebody enters names its author, or it would go out under the next account, and its branch, or it would lose its place
 * before the sale that closes the day. Null says that it has none.
 */
export type EntryOptions = OutboxOptions & { userId: string | null; branchId: string | null }

/** `corrected`: the record that has made room. */
export type Enqueued = { id: string; duplicate: boolean; corrected?: OutboxRecord }

/** The sync engine builds on this file, so it announces itself here. */
let sendNow: (kind: OutboxOperation) => void = () => {}
export function onEnqueued(send: typeof sendNow): void {
  sendNow = send
}

/** Keeps a write on the device until the backend has it, and sends it at once when there is a network. */
export async function enqueueOfflineOperation(
  kind: OutboxOperation,
  payload: OutboxPayload,
  options: EntryOptions,
): Promise<Enqueued & { queued: true }> {
  const enqueued = await enqueueOutboxRecord(kind, payload, options)
  // The record is safe by now: a failing count must not make its author enter it again.
  refreshOutboxCounts().catch((error) => logFailure('outbox count', error))
  // A phone short of space clears the data of pages that have not asked for theirs to be kept.
  globalThis.navigator?.storage?.persist?.().catch(() => false)
  // A network that has just left it without an answer is asked first: what hangs on its way may arrive after its author has corrected it.
  if (options.mayBeStored) void probeBackendHealth().then((answers) => answers && sendNow(kind))
  else if (isOnline()) sendNow(kind)
  return { queued: true, ...enqueued }
}

export function enqueueOutboxRecord(kind: OutboxOperation, payload: OutboxPayload, options: OutboxOptions = {}): Promise<Enqueued> {
  return add(buildRecord(kind, payload, options), options.corrects)
}

const inHand = new Set<string>()

/**
 * Keeps a write that its screen sends itself, for the case that the application closes before the answer comes. The runs of this
 * page leave it alone until `letGo`.
 */
export function keepWhileSending(kind: OutboxOperation, payload: OutboxPayload, options: EntryOptions & { id: string }): Promise<Enqueued> {
  inHand.add(options.id)
  return add({ ...buildRecord(kind, payload, { ...options, isUntold: true }), status: 'sending' }, options.corrects)
}

export const letGo = (id: string): void => void inHand.delete(id)
export const isInHand = (id: string): boolean => inHand.has(id)

/**
 * For areas with a queue of their own: shows the author what the backend refused, above every page and also after a restart, until
 * he closes it. The words are those that the kind was registered with.
 */
export async function keepRefused(kind: OutboxOperation, payload: OutboxPayload, options: EntryOptions, error: unknown): Promise<void> {
  const record: OutboxRecord = { ...buildRecord(kind, payload, options), status: 'conflict', ...noteError(error) }
  await runInStore('offline_queue', 'readwrite', (store) => store.put(record), 'strict')
  await refreshOutboxCounts()
}

/** Deletes a record for good, and counts anew. What it has corrected stands again. */
export async function dropRecord(id: string, corrected?: OutboxRecord): Promise<void> {
  await runInStore('offline_queue', 'readwrite', async (store) => {
    const isThere = (await store.getKey(id)) !== undefined
    await store.delete(id)
    if (isThere && corrected) await store.put(corrected)
  })
  await refreshOutboxCounts()
}

let newest = 0

/** The records go out in the order in which they were entered, also when the phone's clock is set back between two of them. */
function timeOfEntry(): number {
  newest = Math.max(Date.now(), newest + 1)
  return newest
}

function buildRecord(kind: OutboxOperation, payload: OutboxPayload, options: OutboxOptions): OutboxRecord {
  const now = Date.now()
  return {
    id: options.id ?? uuid(),
    operation_type: kind,
    entity_id: options.entityId ?? null,
    payload,
    user_id: options.userId ?? null,
    branch_id: options.branchId ?? null,
    dedupe_key: options.dedupeKey ?? null,
    status: 'pending',
    retry_count: 0,
    next_attempt_at: now,
    last_error: null,
    may_be_stored: options.mayBeStored ?? false,
    is_untold: options.isUntold,
    created_at: timeOfEntry(),
    updated_at: now,
  }
}

function add(record: OutboxRecord, corrects?: string): Promise<Enqueued> {
  const keepsOut = (other: OutboxRecord) =>
    other.operation_type === record.operation_type && other.id !== record.id && other.status !== 'conflict' && isOf(record.user_id, other)
  // Looking and writing are one transaction, or two pages could both add the sale of a day.
  return runInStore(
    'offline_queue',
    'readwrite',
    async (store) => {
      const sameKey: OutboxRecord[] = record.dedupe_key ? await store.index('by_dedupe').getAll(record.dedupe_key) : []
      const waiting = sameKey.find(keepsOut)
      if (waiting && waiting.id !== corrects) return { id: waiting.id, duplicate: true }
      if (waiting) await store.delete(waiting.id)
      // A record whose sending got no answer is added again. It keeps its place before what was entered meanwhile, and so does a correction.
      const earlier: OutboxRecord | undefined = waiting ?? (await store.get(record.id))
      await store.put({ ...record, created_at: earlier?.created_at ?? record.created_at })
      return { id: record.id, duplicate: false, ...(waiting && { corrected: waiting }) }
    },
    'strict',
  )
}

/** The oldest first. */
export async function listOutboxRecords(kind?: OutboxOperation): Promise<OutboxRecord[]> {
  const records: OutboxRecord[] = await runInStore('offline_queue', 'readonly', (store) =>
    kind ? store.index('by_type').getAll(kind) : store.getAll(),
  )
  const readable = records.filter(isReadable).sort((a, b) => a.created_at - b.created_at)
  newest = Math.max(newest, readable.at(-1)?.created_at ?? 0)
  return readable
}

/** Records of others wait on the device for their authors: nobody else counts, sees or deletes them. */
export function isOf(account: string | null | undefined, record: { user_id?: string | null }): boolean {
  return (record.user_id ?? account) === account
}

/** Those of the signed-in account and of nobody, the oldest first. */
export async function listOwnRecords(kind?: OutboxOperation): Promise<OutboxRecord[]> {
  const records = await listOutboxRecords(kind)
  const account = readStoredSessionUser()?.id ?? null
  return records.filter((record) => isOf(account, record))
}

/** What the signed-in user has entered and the backend may still take. */
export async function listWaitingRecords(kind?: OutboxOperation): Promise<OutboxRecord[]> {
  return (await listOwnRecords(kind)).filter(({ status }) => status !== 'conflict')
}

/** Changes a record that is still there, and tells whether it was. */
export async function patchOutboxRecord(id: string, changes: Partial<OutboxRecord>): Promise<boolean> {
  return runInStore('offline_queue', 'readwrite', async (store) => {
    const record: OutboxRecord | undefined = await store.get(id)
    if (!record) return false
    await store.put({ ...record, ...changes, updated_at: Date.now() })
    return true
  })
}

export function setOutboxStatus(id: string, status: OutboxStatus): Promise<boolean> {
  return patchOutboxRecord(id, { status })
}

/** Changes all records of one status at once. */
export async function patchOutboxRecordsIn(status: OutboxStatus, changes: Partial<OutboxRecord>): Promise<void> {
  await runInStore('offline_queue', 'readwrite', async (store) => {
    const records: OutboxRecord[] = await store.index('by_status').getAll(status)
    await Promise.all(records.map((record) => store.put({ ...record, ...changes, updated_at: Date.now() })))
  })
}

export async function deleteOutboxRecord(id: string): Promise<void> {
  await runInStore('offline_queue', 'readwrite', (store) => store.delete(id))
}

export async function clearOutbox(): Promise<void> {
  await runInStore('offline_queue', 'readwrite', (store) => store.clear())
}

export type OutboxCounts = { pending: number; conflicts: number }

/** Counts what waits for the signed-in account, and shows it what was refused. */
export async function refreshOutboxCounts(): Promise<OutboxCounts> {
  const records = await listOwnRecords()
  const refused = records.filter(({ status }) => status === 'conflict')
  showRefusedRecords(refused)
  const counts = { pending: records.length - refused.length, conflicts: refused.length }
  updateSyncStatus(counts)
  return counts
}

function isReadable(record: OutboxRecord): boolean {
  return typeof record.operation_type === 'string'
}
