import { refusalText } from '../gateway/errors.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

/** Removes an account for good. What the person has recorded stays. */
const deleteUser: ServerFunction = async ({ body, claims }, { database, accounts }) => {
  const { user_id } = textsOf(body, 'user_id')
  try {
    await database.as(claims, (tx) => tx.query('select app.remove_person($1)', [user_id]))
  } catch (error) {
    return { body: { error: refusalText(error) } }
  }
  await accounts.remove(user_id)
  return { body: { success: true } }
}
export default deleteUser
