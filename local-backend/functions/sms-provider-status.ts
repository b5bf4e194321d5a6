import type { Transaction } from '../database.ts'
import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { reachesOperators } from '../gateway/operators.ts'

async function store(tx: Transaction, provider: string, hint: string, sender: string): Promise<void> {
  await tx.query(
    `insert into sms_accounts (pharmacy_id, provider, hint, sender) values (my_pharmacy(), $1, $2, nullif($3, ''))
     on conflict (pharmacy_id, provider) do update set
       hint = coalesce(nullif(excluded.hint, ''), sms_accounts.hint), sender = coalesce(excluded.sender, sms_accounts.sender)`,
    [provider, hint, sender],
  )
}

const isConfigured = async (tx: Transaction, provider: string) =>
  (await tx.query('select from sms_accounts where pharmacy_id = my_pharmacy() and provider = $1', [provider])).rows.length > 0

/**
 * A real operator would try the keys. Here their form is looked at, and only a hint of them is kept. Answers what is wrong, or the empty
 * text.
 */
async function save(tx: Transaction, body: unknown): Promise<string> {
  if (!(await reachesOperators(tx))) return 'Bu server SMS operatorlariga ulanmaydi, xabarlar navbatda kutadi'
  const sent = textsOf(body, 'eskiz_email', 'eskiz_password', 'eskiz_from', 'smsxabarnoma_key', 'smsxabarnoma_sender')
  const { eskiz_email: email, eskiz_password: password, eskiz_from: from, smsxabarnoma_key: key, smsxabarnoma_sender: sender } = sent
  const hasEskiz = Boolean(email || password || from)
  const hasLogin = /^[^@\s]+@[^@\s]+$/.test(email) && password !== ''
  if (hasEskiz && !hasLogin && (email || password || !(await isConfigured(tx, 'eskiz')))) return 'Eskiz email va parolini tekshiring'
  // The hint of a shorter key would tell most of it.
  const isKeyMissing = key ? key.length < 8 : sender !== '' && !(await isConfigured(tx, 'smsxabarnoma'))
  if (isKeyMissing) return 'SMSXabarnoma API kalitini tekshiring'
  if (hasEskiz) await store(tx, 'eskiz', email.replace(/^(.).*@/, '$1…@'), from)
  if (key || sender) await store(tx, 'smsxabarnoma', key.slice(-4), sender)
  return ''
}

/** The pharmacy's accounts at the SMS operators. */
const providerStatus: ServerFunction = async ({ body, claims }, { database }) => {
  const { action, provider } = textsOf(body, 'action', 'provider')
  try {
    const answer = await database.as({ role: 'service_role', sub: claims.sub }, async (tx) => {
      await tx.query('select check_right(is_director())')
      const mistake = action === 'save' && (await save(tx, body))
      if (mistake) return { error: mistake }
      if (action === 'clear') await tx.query('delete from sms_accounts where pharmacy_id = my_pharmacy() and provider = $1', [provider])
      return (await tx.query<{ status: object }>('select sms_status(my_pharmacy()) as status')).rows[0]?.status
    })
    return { body: answer }
  } catch (error) {
    return { status: 400, body: { error: refusalText(error) } }
  }
}
export default providerStatus
