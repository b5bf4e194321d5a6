import type { Transaction } from '../database.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { inLineOfStrangers, inventedLogins, strangersPasswords } from '../gateway/strangers.ts'
import { takeTurns } from '../gateway/turns.ts'
import { countWrongPasswords } from '../gateway/wrongPasswords.ts'

type Account = {
  user_id: string
  email: string
  status: string
  pharmacy: { id: string; name: string; code: string; director: string }
  /** Whether he was signed in on this phone before. */
  knows_phone: boolean
}

export type SignedIn = { access_token: string; refresh_token: string; pharmacy: Account['pharmacy'] }

/** Every stranger asks this, before he waits in any line: it must stay cheap. */
async function findAccount(tx: Transaction, code: string, login: string, phone: string): Promise<Account | undefined> {
  const { rows } = await tx.query<Account>(
    `select p.user_id, p.email, p.status,
       json_build_object('id', f.id, 'name', f.name, 'code', f.code, 'director', director_name(f)) as pharmacy,
       exists (select from app_clients c where c.user_id = p.user_id and c.device_id = $3) as knows_phone
     from profiles p join pharmacies f on f.id = p.pharmacy_id
     where f.code = $1 and lower(p.username) = lower($2) and p.user_id is not null`,
    [code, login, phone],
  )
  return rows[0]
}

const countFailure = (tx: Transaction, account: Account, address: string, blockedUntil: Date | null) =>
  tx.query(
    `insert into login_attempts as a (pharmacy_id, identifier, ip_address, blocked_until, attempt_count) values ($1, $2, $3, $4, 1)
     on conflict (pharmacy_id, lower(identifier)) do update set
       attempt_count = a.attempt_count + 1, ip_address = excluded.ip_address, last_attempt_at = excluded.last_attempt_at,
       blocked_until = coalesce(excluded.blocked_until, a.blocked_until)`,
    [account.pharmacy.id, account.email, address, blockedUntil],
  )

const wrongPasswords = countWrongPasswords()
const inLineOfAccount = takeTurns(1, 10)

const refuse = (error: string) => ({ status: 429, body: { error } })

/** Signs in with the pharmacy's number, a login and a password. */
const signIn: ServerFunction = async ({ body, headers }, { database, accounts }) => {
  const { code, login, password, device_id } = textsOf(body, 'code', 'login', 'password', 'device_id')
  const address = `${headers.get('x-forwarded-for')}`
  const account = await database.as({ role: 'service_role' }, (tx) => findAccount(tx, code, login, device_id))
  // By his id: the database takes more spellings of a login for the same one.
  const name = (account?.user_id ?? `${code} ${login}`).slice(0, 100)
  // A colleague who guesses on the same network must not lock anybody out of his own phone.
  const attempt = `${account?.knows_phone ? device_id : address} ${name}`.slice(0, 200)
  const guesses = account ? strangersPasswords : inventedLogins

  async function tryPassword() {
    const { isRefused, openAt } = wrongPasswords.begin(attempt)
    if (isRefused) {
      const minutes = Math.ceil((openAt - Date.now()) / 60_000)
      return refuse(`Noto'g'ri urinishlar juda ko'p. ${minutes} daqiqadan keyin qayta urinib ko'ring.`)
    }
    if (!account?.knows_phone && guesses.begin(name).isRefused) {
      return refuse(
        "Bu loginga juda ko'p noto'g'ri parol kiritildi. Avval kirgan telefoningizdan kiring yoki direktordan yangi parol so'rang.",
      )
    }
    const isRight = await accounts.checkPassword(account?.user_id, password)
    if (!account || !isRight) {
      const blockedUntil = openAt > Date.now() ? new Date(openAt) : null
      if (account) await database.as({ role: 'service_role' }, (tx) => countFailure(tx, account, address, blockedUntil))
      return { status: 401, body: { error: "Dorixona ID, login yoki parol noto'g'ri" } }
    }
    wrongPasswords.end(attempt)
    if (!account.knows_phone) strangersPasswords.end(name)
    if (['blocked', 'disabled'].includes(account.status)) {
      return { status: 403, body: { error: 'Hisob bloklangan. Direktorga murojaat qiling.' } }
    }
    const { access_token, refresh_token } = await accounts.openSession(account.user_id)
    return { body: { access_token, refresh_token, pharmacy: account.pharmacy } satisfies SignedIn }
  }

  return account?.knows_phone ? inLineOfAccount(name, tryPassword) : inLineOfStrangers(address, tryPassword)
}
export default signIn
