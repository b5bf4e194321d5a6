import { refusalText } from '../gateway/errors.ts'
import type { ServerFunction } from '../gateway/functions.ts'

/** Sends at once what waits in the queue of the caller's pharmacy: everything, one channel, or chosen messages. */
const processQueue: ServerFunction = async ({ body, claims }, { database }) => {
  const { channel, ids } = (body ?? {}) as { channel?: unknown; ids?: unknown }
  try {
    const processed = await database.as({ role: 'service_role', sub: claims.sub }, async (tx) => {
      await tx.query('select check_right(is_director())')
      const { rows } = await tx.query<{ processed: number }>('select send_queue(my_pharmacy(), $1, $2) as processed', [
        channel ? String(channel) : null,
        Array.isArray(ids) ? ids.map(String) : null,
      ])
      return rows[0]?.processed
    })
    return { body: { processed } }
  } catch (error) {
    return { status: 400, body: { error: refusalText(error) } }
  }
}
export default processQueue
