import { randomInt } from 'node:crypto'
import type { Transaction } from '../database.ts'
import { textsOf } from '../gateway/fields.ts'
import type { ServerFunction } from '../gateway/functions.ts'
import { inLineOfStrangers } from '../gateway/strangers.ts'
import signIn, { type SignedIn } from './volmira-login.ts'

type Form = Record<'name' | 'inn' | 'director_name' | 'phone' | 'login' | 'password', string>

function mistakeIn({ name, inn, director_name, phone, login, password }: Form): string | undefined {
  if (name.length < 2) return 'Dorixona nomini kiriting'
  if (!/^\d{9}$/.test(inn)) return "STIR 9 xonali raqam bo'lishi kerak"
  if (director_name.length < 2) return 'Direktor ism-familiyasini kiriting'
  if (!/^\+998 \d\d \d{3} \d\d \d\d$/.test(phone)) return "Telefon raqamini to'liq kiriting"
  if (!/^[a-z0-9_]{3,24}$/.test(login)) return 'Login 3–24 ta kichik harf, raqam yoki _ belgisidan iborat'
  if (password.length < 8) return "Parol kamida 8 belgidan iborat bo'lsin"
}

async function freeCode(tx: Transaction): Promise<string> {
  while (true) {
    const code = String(randomInt(100_000, 1_000_000))
    const { rows } = await tx.query('select from pharmacies where code = $1', [code])
    if (rows.length === 0) return code
  }
}

/** Stores the pharmacy with its director, unless the tax number is already registered. */
async function found(tx: Transaction, form: Form, account: string): Promise<boolean> {
  const { rows } = await tx.query<{ id: string }>(
    `insert into pharmacies (code, name, inn, director_name, phone) values ($1, $2, $3, $4, $5)
     on conflict (inn) do nothing returning id`,
    [await freeCode(tx), form.name, form.inn, form.director_name, form.phone],
  )
  const pharmacy = rows[0]
  if (!pharmacy) return false
  await tx.query(`insert into profiles (pharmacy_id, user_id, ism, role, username, telefon) values ($1, $2, $3, 'direktor', $4, $5)`, [
    pharmacy.id,
    account,
    form.director_name,
    form.login,
    form.phone,
  ])
  return true
}

async function codeOf(tx: Transaction, { inn, login }: Form): Promise<string | undefined> {
  const { rows } = await tx.query<{ code: string }>(
    `select code from pharmacies f join profiles p on p.pharmacy_id = f.id where inn = $1 and username = $2 and role = 'direktor'`,
    [inn, login],
  )
  return rows[0]?.code
}

/** A pharmacy joins with its director, who is signed in at once. */
const register: ServerFunction = async ({ body, headers, claims }, { database, accounts }) => {
  const sent = textsOf(body, 'name', 'inn', 'director_name', 'phone', 'login', 'password')
  const form = { ...sent, name: sent.name.trim(), director_name: sent.director_name.trim() }
  const mistake = mistakeIn(form)
  if (mistake) return { status: 400, body: { error: mistake } }

  const account = await inLineOfStrangers(`${headers.get('x-forwarded-for')}`, () => accounts.create(form.password))
  let isNew = false
  try {
    isNew = await database.as({ role: 'service_role' }, (tx) => found(tx, form, account))
  } finally {
    if (!isNew) await accounts.remove(account)
  }
  // Also when he has registered before: the answer may have got lost, and with it the number without which nobody can sign in.
  const code = await database.as({ role: 'service_role' }, (tx) => codeOf(tx, form))
  const answer = await signIn({ body: { ...form, code }, headers, claims }, { database, accounts })
  if (answer.status) return { status: 409, body: { error: "Bu STIR bilan dorixona allaqachon ro'yxatdan o'tgan" } }
  const { pharmacy, ...session } = answer.body as SignedIn
  return { body: { code: pharmacy.code, name: pharmacy.name, ...session } }
}
export default register
