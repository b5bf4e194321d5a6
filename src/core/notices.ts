import { backendClient } from './backend/client'
import type { Database } from './backend/database'
import { logFailure, withTimeout } from './backend/requests'

type Notice = Pick<Database['public']['Tables']['notifications']['Insert'], 'title' | 'message' | 'type' | 'link'>

/** Puts a message into the inbox of each colleague. What it tells of stands already, so a failure only goes to the log. */
export async function sendNotices(userIds: readonly (string | null | undefined)[], notice: Notice): Promise<void> {
  const recipients = new Set(userIds.filter((id) => id != null))
  if (recipients.size === 0) return
  try {
    const rows = [...recipients].map((user_id) => ({ ...notice, user_id }))
    await withTimeout(backendClient.from('notifications').insert(rows).throwOnError())
  } catch (error) {
    logFailure('sendNotices', error)
  }
}

/** The accounts of the directors, for their notices; none when they cannot be read. */
export async function directorIds(): Promise<string[]> {
  try {
    const directors = backendClient.from('profiles').select('user_id').eq('role', 'direktor')
    const { data } = await withTimeout(directors.throwOnError())
    return data.flatMap(({ user_id }) => user_id ?? [])
  } catch (error) {
    logFailure('directorIds', error)
    return []
  }
}
