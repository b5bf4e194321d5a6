import { deleteOwnTexts, readSignedOutUser, readStoredSessionUser } from '#/core/backend/storedSession'
import { clearQueryCache } from '#/core/query/persistence'

/** Nothing that the user has read or only begun to enter stays on this device. */
export async function clearDataOf(userId: string): Promise<void> {
  await clearQueryCache()
  deleteOwnTexts(userId)
}

/**
 * For the start: the application may have been closed while somebody signed out. His records are left alone: a page that was still
 * open may have kept one since, about which nobody has asked him.
 */
export async function finishSignOut(): Promise<void> {
  const userId = readSignedOutUser()
  if (userId && !readStoredSessionUser()) await clearDataOf(userId)
}
