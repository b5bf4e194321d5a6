import type { Transaction } from '../database.ts'
import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

const SHORTEST_KEY = 20
const MODELS = ['gpt-4o-mini', 'gpt-4.1-mini']
/** There is no service here that would try a key. */
const UNTESTED = { status: 'unknown', message: "Bu server OpenAI'ga ulanmaydi, kalit tekshirilmadi" }

const change = (tx: Transaction, changes: string, params: unknown[] = []) =>
  tx.query(`update ai_settings set ${changes} where pharmacy_id = my_pharmacy()`, params)

const markUntested = (tx: Transaction) =>
  change(tx, 'status = $1, status_message = $2, checked_at = app_now()', [UNTESTED.status, UNTESTED.message])

type Sent = { key: string; monthly_usd: unknown; model: unknown }

/** Each answers what is wrong with the request, or the empty text. */
const ACTIONS = {
  status: async () => '',
  async set_key(tx: Transaction, { key }: Sent) {
    if (key.length < SHORTEST_KEY) return "Kalit noto'g'ri"
    await change(tx, `source = 'app', last4 = $1`, [key.slice(-4)])
    await markUntested(tx)
    return ''
  },
  async test(tx: Transaction) {
    const { rows } = await tx.query(`select from ai_settings where pharmacy_id = my_pharmacy() and source <> 'none'`)
    if (rows.length === 0) return 'OpenAI kaliti kiritilmagan'
    await markUntested(tx)
    return ''
  },
  async remove_key(tx: Transaction) {
    await change(tx, `source = 'none', status = 'none', last4 = null, status_message = null, checked_at = null`)
    return ''
  },
  async set_budget(tx: Transaction, { monthly_usd, model }: Sent) {
    if (typeof monthly_usd !== 'number' || !(monthly_usd >= 1 && monthly_usd <= 100)) return "Chegara 1 dan 100 gacha bo'lishi kerak"
    if (!MODELS.includes(String(model))) return "Bunday rejim yo'q"
    await change(tx, 'monthly_usd = $1, model = $2', [monthly_usd, model])
    return ''
  },
}

const STATUS = `
  select status, source, last4, status_message, checked_at, spent_usd::float8,
    json_build_object('monthly_usd', monthly_usd, 'model', model) as budget
  from ai_settings where pharmacy_id = my_pharmacy()`

/** The pharmacy's key for a language model, of which only the last characters are kept, and what it may cost. */
const aiSettings: ServerFunction = async ({ body, claims }, { database }) => {
  const { action, key } = textsOf(body, 'action', 'key')
  if (!Object.hasOwn(ACTIONS, action)) return { status: 400, body: { error: 'Bunday amal yo‘q' } }
  const { monthly_usd, model } = body as Sent
  try {
    const answer = await database.as({ role: 'service_role', sub: claims.sub }, async (tx) => {
      await tx.query('select check_right(is_director())')
      await tx.query('insert into ai_settings default values on conflict do nothing')
      const mistake = await ACTIONS[action as keyof typeof ACTIONS](tx, { key: key.trim(), monthly_usd, model })
      if (mistake) return { error: mistake }
      const { rows } = await tx.query<object>(STATUS)
      return { ...rows[0], ...(['set_key', 'test'].includes(action) && { test: UNTESTED }) }
    })
    return { status: 'error' in answer ? 400 : 200, body: answer }
  } catch (error) {
    return { status: 400, body: { error: refusalText(error) } }
  }
}
export default aiSettings
