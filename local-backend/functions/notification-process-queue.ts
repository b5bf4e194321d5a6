import { refusalText } from '../gateway/errors.ts'
import type { ServerFunction } from '../gateway/functions.ts'

const waiting = `
  select from notification_outbox where pharmacy_id = my_pharmacy() and status = 'queued' and scheduled_at <= app_now() and not plays_operators()
  limit 1`

/** Sends at once what waits in the queue of the caller's pharmacy: everything, one channel, or chosen messages. */
const processQueue: ServerFunction = async ({ body, claims }, { database }) => {
  const { channel, ids } = (body ?? {}) as { channel?: unknown; ids?: unknown }
  try {
    const answer = await database.as({ role: 'service_role', sub: claims.sub }, async (tx) => {
      await tx.query('select check_right(is_director())')
      const { rows } = await tx.query<{ processed: number }>('select send_queue(my_pharmacy(), $1, $2) as processed', [
        channel ? String(channel) : null,
        Array.isArray(ids) ? ids.map(String) : null,
      ])
      const isWaiting = (await tx.query(waiting)).rows.length > 0
      return isWaiting ? { error: 'SMS operatori ulanmagan, xabarlar navbatda kutadi' } : { processed: rows[0]?.processed }
    })
    return { body: answer }
  } catch (error) {
    return { status: 400, body: { error: refusalText(error) } }
  }
}
export default processQueue
