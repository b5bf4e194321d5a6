import { ATTENDANCE_QUEUE_STORE, runInStore } from '#/core/localDatabase'
import { listOutboxRecords, type OutboxRecord } from './outbox'

/** What the accounts of this device have still to send, whoever is signed in. */
export async function countAllWaiting(): Promise<number> {
  const records = await listOutboxRecords()
  const events: { synced?: string }[] = await runInStore(ATTENDANCE_QUEUE_STORE, 'readonly', (store) => store.getAll())
  // One record stands for all events of the attendance queue.
  const isWaiting = ({ status, operation_type }: OutboxRecord) => status !== 'conflict' && operation_type !== 'CREATE_ATTENDANCE'
  return records.filter(isWaiting).length + events.filter(({ synced }) => synced !== 'synced').length
}

/** Deletes what was entered since then, and all that still waits to be sent, of every account. */
export async function deleteTrialRecords(since: number): Promise<void> {
  const isTrial = ({ status, created_at }: OutboxRecord) => status !== 'conflict' || created_at >= since
  const ids = (await listOutboxRecords()).filter(isTrial).map(({ id }) => id)
  for (const name of ['offline_queue', 'pending_sales'] as const) {
    await runInStore(name, 'readwrite', (store) => Promise.all(ids.map((id) => store.delete(id))))
  }
  await runInStore(ATTENDANCE_QUEUE_STORE, 'readwrite', (store) => store.clear())
}
