import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

/**
 * Messages to phones. So far the daily report of a branch, once more to its directors. Server functions see every pharmacy: the caller is
 * asked for his right first.
 */
const sendPush: ServerFunction = async ({ body, claims }, { database }) => {
  const { kind, branch_id, sana } = textsOf(body, 'kind', 'branch_id', 'sana')
  if (kind !== 'resend') return { status: 400, body: { error: 'Bunday bildirishnoma yuborilmaydi' } }

  return database.as({ role: 'service_role', sub: claims.sub }, async (tx) => {
    const own = await tx.query<{ id: string }>(
      'select id from branches where id::text = $1 and pharmacy_id = my_pharmacy() and is_director()',
      [branch_id],
    )
    if (own.rows.length === 0) return { status: 403, body: { error: 'Bu amal uchun ruxsat yo‘q' } }
    const { rows } = await tx.query<{ is_sent: boolean }>(
      'select send_daily_report(branch_id, sana) as is_sent from sales where branch_id = $1 and sana::text = $2 and not is_deleted',
      [branch_id, sana],
    )
    return rows[0]?.is_sent ? { body: { ok: true } } : { status: 404, body: { error: 'Bu kun uchun savdo topilmadi' } }
  })
}
export default sendPush
