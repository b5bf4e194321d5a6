import { backendClient } from '#/core/backend/client'
import { logFailure } from '#/core/backend/requests'

/** The backend brings the stored statuses up to date. What the screens show does not depend on it. */
export async function syncMotivationStatuses(): Promise<void> {
  const { error } = await backendClient.rpc('sync_motivation_statuses')
  if (error) logFailure('sync_motivation_statuses', error)
}
