import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { deleteStoredSession } from '#/core/backend/storedSession'

/** Starts the application anew with the backend that is configured by now. The old one may be dead: nothing waits for it long. */
export async function switchBackend(): Promise<void> {
  await withTimeout(backendClient.auth.signOut({ scope: 'local' }), 4000, 'switchBackend').catch(() => {})
  deleteStoredSession()
  location.replace('/login')
}
