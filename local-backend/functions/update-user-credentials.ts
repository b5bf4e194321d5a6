import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { strangersPasswords } from '../gateway/strangers.ts'

/** A director sets a person's password or status, or ends all his sessions. */
const updateCredentials: ServerFunction = async ({ body, claims, headers }, { database, accounts }) => {
  const { user_id, new_password, status } = textsOf(body, 'user_id', 'new_password', 'status')
  const action = status ? 'status_change' : new_password ? 'password_reset' : 'sign_out_all'
  if (new_password && new_password.length < 6) return { body: { error: "Parol kamida 6 belgidan iborat bo'lishi kerak" } }

  try {
    await database.as(claims, (tx) =>
      tx.query('select app.change_account($1, $2, $3, $4, $5)', [
        user_id,
        action,
        status || null,
        headers.get('x-forwarded-for'),
        headers.get('user-agent'),
      ]),
    )
  } catch (error) {
    return { body: { error: refusalText(error) } }
  }
  if (action === 'password_reset') {
    await accounts.setPassword(user_id, new_password)
    strangersPasswords.end(user_id) // he may stand there with a new phone
  }
  if (action !== 'status_change') await accounts.endSessions(user_id) // a blocked person's end with his status
  return { body: { success: true } }
}
export default updateCredentials
