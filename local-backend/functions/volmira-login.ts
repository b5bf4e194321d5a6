import type { Transaction } from '../database.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'

type Account = { user_id: string; email: string; status: string; pharmacy: { id: string; name: string; code: string; director: string } }

async function findAccount(tx: Transaction, code: string, login: string): Promise<Account | undefined> {
  const { rows } = await tx.query<Account>(
    `select p.user_id, p.email, p.status, json_build_object('id', f.id, 'name', f.name, 'code', f.code, 'director', f.director_name) as pharmacy
     from profiles p join pharmacies f on f.id = p.pharmacy_id
     where f.code = $1 and lower(p.username) = lower($2) and p.user_id is not null`,
    [code, login],
  )
  return rows[0]
}

const countFailure = (tx: Transaction, account: Account, address: string | undefined) =>
  tx.query(
    `insert into login_attempts as a (pharmacy_id, identifier, ip_address, attempt_count) values ($1, $2, $3, 1)
     on conflict (pharmacy_id, lower(identifier))
     do update set attempt_count = a.attempt_count + 1, ip_address = excluded.ip_address, last_attempt_at = excluded.last_attempt_at`,
    [account.pharmacy.id, account.email, address],
  )

/** Signs in with the pharmacy's number, a login and a password. */
const signIn: ServerFunction = async ({ body, headers }, { database, accounts }) => {
  const { code, login, password } = textsOf(body, 'code', 'login', 'password')
  const account = await database.as({ role: 'service_role' }, (tx) => findAccount(tx, code, login))
  const isRight = await accounts.checkPassword(account?.user_id, password)
  if (!account || !isRight) {
    if (account)
      await database.as({ role: 'service_role' }, (tx) => countFailure(tx, account, headers.get('x-forwarded-for')?.slice(0, 100)))
    return { status: 401, body: { error: "Dorixona ID, login yoki parol noto'g'ri" } }
  }
  if (['blocked', 'disabled'].includes(account.status)) {
    return { status: 403, body: { error: 'Hisob bloklangan. Direktorga murojaat qiling.' } }
  }
  const { access_token, refresh_token } = await accounts.openSession(account.user_id)
  return { body: { access_token, refresh_token, pharmacy: account.pharmacy } }
}
export default signIn
