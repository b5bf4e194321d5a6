import type { ServerFunction } from '../gateway/functions.ts'

const sql = 'select case when app.is_director() then app.remind_my_clients() end as summary'

/** Queues the reminders that clients are to get today, and tells how many of each kind are new. */
const remindClients: ServerFunction = async ({ claims }, { database }) => {
  const { rows } = await database.as(claims, (tx) => tx.query<{ summary: object | null }>(sql))
  const summary = rows[0]?.summary
  return summary ? { body: { summary } } : { status: 403, body: { error: 'Bu amal uchun ruxsat yo‘q' } }
}
export default remindClients
