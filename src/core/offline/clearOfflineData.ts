import { runInStore } from '#/core/localDatabase'
import { isOf, type OutboxRecord, refreshOutboxCounts } from './outbox'
import { clearSnapshots } from './snapshots'

/**
 * For the sign-out: the next user of this device must find nothing of this one, whose unsent records are gone. Those of others,
 * whose sessions ended by themselves, wait for their authors; so does what was refused, until its author has read it.
 */
export async function clearOfflineData(userId: string): Promise<void> {
  await deleteRecordsOf(userId, 'offline_queue')
  await deleteRecordsOf(userId, 'pending_sales')
  await clearSnapshots()
  await refreshOutboxCounts()
}

async function deleteRecordsOf(userId: string, name: 'offline_queue' | 'pending_sales'): Promise<void> {
  await runInStore(name, 'readwrite', async (store) => {
    const records: Partial<OutboxRecord>[] = await store.getAll()
    const isKept = (record: Partial<OutboxRecord>) => record.status === 'conflict' && record.user_id
    const own = records.filter((record) => isOf(userId, record) && !isKept(record))
    await Promise.all(own.map(({ id }) => id && store.delete(id)))
  })
}
