import { vi } from 'vitest'
import { startBackend } from '../local-backend/server.ts'
import { openEmptyData } from '../local-backend/testDatabase.ts'
import { addPharmacy } from '../local-backend/testPeople.ts'

/**
 * A backend with one pharmacy, and the application's own modules signed in to it. They read its address when they load: a test
 * imports what it tests after this call.
 */
export async function startApplication(role: 'director' | 'manager' | 'employee' = 'director') {
  const backend = await startBackend({ store: await openEmptyData() })
  const pharmacy = await addPharmacy(backend)
  vi.stubEnv('VITE_BACKEND_URL', backend.url)
  vi.stubGlobal('navigator', { onLine: true })
  const { backendClient } = await import('#/core/backend/client')
  const { error } = await backendClient.auth.setSession(pharmacy[role].session)
  if (error) throw error

  async function close() {
    await backendClient.removeAllChannels()
    await backend.close()
  }
  return { backend, pharmacy, backendClient, close }
}

export type Application = Awaited<ReturnType<typeof startApplication>>
