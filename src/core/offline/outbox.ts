import type { Database } from '#/core/backend/database'
import { logFailure } from '#/core/backend/requests'
import { runInStore } from '#/core/localDatabase'
import { uuid } from '#/core/uuid'
import { isOnline } from './online'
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

/** "conflict": the backend refused the record, or it failed too often. Nobody sends it again. */
export type OutboxStatus = 'pending' | 'sending' | 'failed' | 'conflict'

type Tables = Database['public']['Tables']
/** A new row. The compiler sees to its columns: the backend would refuse a wrong one only when the network is back. */
type NewRow = { [Table in keyof Tables]: { mode: 'insert'; table: Table; row: Tables[Table]['Insert'] } }[keyof Tables]

export type OutboxPayload = NewRow | { mode: 'rpc'; fn: string; args: Record<string, unknown> } | { mode: 'attendance' }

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
  created_at: number
  updated_at: number
}

export type OutboxOptions = {
  id?: string
  entityId?: string | null
  /** While a record of the same kind and key waits, in whatever status, another one is not added. */
  dedupeKey?: string | null
  userId?: string | null
  branchId?: string | null
}

/**
 * What somebody enters names its author, or it would go out under the next account, and its branch, or it would lose its place
 * before the sale that closes the day. Null says that it has none.
 */
export type EntryOptions = OutboxOptions & { userId: string | null; branchId: string | null }

type Enqueued = { id: string; duplicate: boolean }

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
  if (isOnline()) sendNow(kind)
  return { queued: true, ...enqueued }
}

export async function enqueueOutboxRecord(kind: OutboxOperation, payload: OutboxPayload, options: OutboxOptions = {}): Promise<Enqueued> {
  const now = Date.now()
  const record: OutboxRecord = {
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
    created_at: now,
    updated_at: now,
  }
  // Looking and writing are one transaction, or two pages could both add the sale of a day.
  return runInStore(
    'offline_queue',
    'readwrite',
    async (store) => {
      const sameKey: OutboxRecord[] = record.dedupe_key ? await store.index('by_dedupe').getAll(record.dedupe_key) : []
      const waiting = sameKey.find((other) => other.operation_type === kind)
      if (waiting) return { id: waiting.id, duplicate: true }
      await store.put(record)
      return { id: record.id, duplicate: false }
    },
    'strict',
  )
}

/** The oldest first. */
export async function listOutboxRecords(kind?: OutboxOperation): Promise<OutboxRecord[]> {
  const records: OutboxRecord[] = await runInStore('offline_queue', 'readonly', (store) =>
    kind ? store.index('by_type').getAll(kind) : store.getAll(),
  )
  return records.filter(isReadable).sort((a, b) => a.created_at - b.created_at)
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

/** Counts what waits and what was refused, and shows both in the sync status. */
export async function refreshOutboxCounts(): Promise<OutboxCounts> {
  const counts = await runInStore('offline_queue', 'readonly', async (store) => {
    const refused: OutboxRecord[] = await store.index('by_status').getAll('conflict')
    const conflicts = refused.filter(isReadable).length
    // In the order of keys, texts stand between numbers and lists.
    const anyText = IDBKeyRange.bound('', [], false, true)
    return { conflicts, pending: (await store.index('by_type').count(anyText)) - conflicts }
  })
  updateSyncStatus(counts)
  return counts
}

function isReadable(record: OutboxRecord): boolean {
  return typeof record.operation_type === 'string'
}
