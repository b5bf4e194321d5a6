import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'

/** The backend brings the stored statuses up to date. What the screens show does not depend on it. */
export async function syncMotivationStatuses(): Promise<void> {
  const syncing = backendClient.rpc('sync_motivation_statuses').throwOnError()
  await withTimeout(syncing).catch((error) => logFailure('sync_motivation_statuses', error))
}
