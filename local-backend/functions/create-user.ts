import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

/** A director gives somebody an account. The screen shows why it was not made, so a refusal is an answer like any other. */
const createUser: ServerFunction = async ({ body, claims }, { database, accounts }) => {
  const { password } = textsOf(body, 'password')
  if (password.length < 6) return { body: { error: "Parol kamida 6 belgidan iborat bo'lishi kerak" } }

  const account = await accounts.create(password)
  try {
    await database.as(claims, (tx) => tx.query('select app.hire_person($1, $2)', [account, JSON.stringify(body)]))
    return { body: { user_id: account } }
  } catch (error) {
    await accounts.remove(account)
    return { body: { error: refusalText(error) } }
  }
}
export default createUser
