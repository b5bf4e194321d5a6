import { clearOutbox, refreshOutboxCounts } from './outbox'
import { clearPendingSaleCopies } from './pendingSales'
import { clearSnapshots } from './snapshots'

/** For the sign-out: the next user of this device must find nothing of the last one. Unsent records are gone. */
export async function clearOfflineData(): Promise<void> {
  await clearOutbox()
  await clearPendingSaleCopies()
  await clearSnapshots()
  await refreshOutboxCounts()
}
