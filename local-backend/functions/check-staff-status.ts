import type { ServerFunction } from '../gateway/functions.ts'

const sql = 'select case when app.is_director() then app.remind_absent() end as reminded'

/** Reminds those who should be at work and have not come, and tells how many they are. */
const checkStaff: ServerFunction = async ({ claims }, { database }) => {
  const { rows } = await database.as(claims, (tx) => tx.query<{ reminded: number | null }>(sql))
  const reminded = rows[0]?.reminded ?? null
  return reminded === null ? { status: 403, body: { error: 'Bu amal uchun ruxsat yo‘q' } } : { body: { notifications_sent: reminded } }
}
export default checkStaff
