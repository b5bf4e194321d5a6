import type { Transaction } from '../database.ts'
import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { reachesOperators } from '../gateway/operators.ts'

type Kind = (tx: Transaction, body: unknown) => Promise<object>

async function first<Row>(tx: Transaction, sql: string, params: unknown[] = []): Promise<Row | undefined> {
  return (await tx.query<Row>(sql, params)).rows[0]
}

/** Whom a broadcast is for, as the database takes it. Anything but a list of texts names nobody. */
function audienceOf(body: unknown): [audience: string, ids: unknown[]] {
  const { audience_ids } = (body ?? {}) as { audience_ids?: unknown }
  return [textsOf(body, 'audience_type').audience_type, Array.isArray(audience_ids) ? audience_ids.map(String) : []]
}

/** What is sent, by the kind of the request. */
const kinds: Record<string, Kind> = {
  async test(tx) {
    await tx.query('select check_right(my_pharmacy() is not null)')
    if (!(await reachesOperators(tx))) return { error: 'bu server telefonlarga push yubormaydi, bildirishnomalar faqat ilova ichida' }
    await tx.query(`select notify(auth.uid(), 'system', 'Test bildirishnoma', 'Bildirishnomalar ishlayapti ✅')`)
    return { ok: true }
  },

  /** The daily report of a branch once more, to its directors. */
  async resend(tx, body) {
    const { branch_id, sana } = textsOf(body, 'branch_id', 'sana')
    await tx.query(
      'select check_right(is_director() and exists (select from branches where id::text = $1 and pharmacy_id = my_pharmacy()))',
      [branch_id],
    )
    const sent = await first<{ is_sent: boolean }>(
      tx,
      'select send_daily_report(branch_id, sana) as is_sent from sales where branch_id = $1 and sana::text = $2 and not is_deleted',
      [branch_id, sana],
    )
    return sent?.is_sent ? { ok: true } : { error: 'Bu kun uchun savdo topilmadi' }
  },

  async broadcast_preview(tx, body) {
    const counted = await first<object>(
      tx,
      `select cardinality(people) as recipients, count_with_push(people) as with_push
       from (select array(select broadcast_recipients($1, $2)) as people) found`,
      audienceOf(body),
    )
    return { ok: true, ...counted }
  },

  async broadcast(tx, body) {
    const { title, message, importance, link } = textsOf(body, 'title', 'message', 'importance', 'link')
    const sent = await first<object>(tx, 'select send_broadcast($1, $2, $3, $4, $5, $6) as recipients', [
      title,
      message,
      importance,
      link || null,
      ...audienceOf(body),
    ])
    return { ok: true, ...sent }
  },

  async broadcast_resend(tx, body) {
    const sent = await first<object>(tx, 'select resend_broadcast($1) as resent', [textsOf(body, 'broadcast_id').broadcast_id])
    return { ok: true, ...sent }
  },
}

/** Messages to phones and inboxes. Server functions see every pharmacy, so each kind asks for the caller's right first. */
const sendPush: ServerFunction = async ({ body, claims }, { database }) => {
  const { kind } = textsOf(body, 'kind')
  const send = Object.hasOwn(kinds, kind) ? kinds[kind] : undefined
  if (!send) return { status: 400, body: { error: 'Bunday bildirishnoma yuborilmaydi' } }
  try {
    return { body: await database.as({ role: 'service_role', sub: claims.sub }, (tx) => send(tx, body)) }
  } catch (error) {
    return { status: 400, body: { error: refusalText(error) } }
  }
}
export default sendPush
