import type { Transaction } from '../database.ts'
import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { reachesOperators } from '../gateway/operators.ts'

export const notReached = 'Bu server Telegramga ulanmaydi, zaxira nusxa yuborilmaydi'

/**
 * Telegram itself would be asked for the bot and the chat. Here their form is looked at; the name follows from the number before the
 * colon, which is no secret. Answers what is wrong, or the empty text.
 */
async function save(tx: Transaction, token: string, chat: string): Promise<string> {
  const [, number] = /^(\d+):[\w-]{20,}$/.exec(token) ?? []
  if (!number) return "Bot token noto'g'ri"
  if (!/^-?\d+$/.test(chat)) return "Chat ID noto'g'ri"
  await tx.query(
    `insert into telegram_bots (pharmacy_id, username, chat_hint) values (my_pharmacy(), $1, $2)
     on conflict (pharmacy_id) do update set username = excluded.username, chat_hint = excluded.chat_hint`,
    [`zaxira_${number}_bot`, `…${chat.slice(-4)}`],
  )
  return ''
}

const state = `
  select bot.pharmacy_id is not null as configured, bot.username as bot_username, coalesce(bot.chat_hint, '') as chat_id_hint
  from (select my_pharmacy() as id) own left join telegram_bots bot on bot.pharmacy_id = own.id`

/** The bot and the chat that get the pharmacy's backups. */
const telegramSettings: ServerFunction = async ({ body, claims }, { database }) => {
  const { action, bot_token, chat_id } = textsOf(body, 'action', 'bot_token', 'chat_id')
  try {
    const answer = await database.as({ role: 'service_role', sub: claims.sub }, async (tx) => {
      await tx.query('select check_right(is_director())')
      if (!(await reachesOperators(tx))) return action === 'save' ? { error: notReached } : { configured: false, problem: notReached }
      const mistake = action === 'save' && (await save(tx, bot_token, chat_id))
      if (mistake) return { error: mistake }
      if (action === 'clear') await tx.query('delete from telegram_bots where pharmacy_id = my_pharmacy()')
      return (await tx.query(state)).rows[0]
    })
    return { body: answer }
  } catch (error) {
    return { status: 400, body: { error: refusalText(error) } }
  }
}
export default telegramSettings
