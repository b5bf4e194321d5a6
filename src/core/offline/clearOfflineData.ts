import { runInStore } from '#/core/localDatabase'
import { refreshOutboxCounts } from './outbox'
import { clearSnapshots } from './snapshots'

/**
 * For the sign-out: the next user of this device must find nothing of this one, whose unsent records are gone. Those of others,
 * whose sessions ended by themselves, wait for their authors.
 */
export async function clearOfflineData(userId: string): Promise<void> {
  await deleteRecordsOf(userId, 'offline_queue')
  await deleteRecordsOf(userId, 'pending_sales')
  await clearSnapshots()
  await refreshOutboxCounts()
}

async function deleteRecordsOf(userId: string, name: 'offline_queue' | 'pending_sales'): Promise<void> {
  await runInStore(name, 'readwrite', async (store) => {
    const records: { id: string; user_id?: string | null }[] = await store.getAll()
    const own = records.filter((record) => (record.user_id ?? userId) === userId)
    await Promise.all(own.map((record) => store.delete(record.id)))
  })
}
