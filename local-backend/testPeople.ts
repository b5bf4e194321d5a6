import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { hashPassword, type Session } from './gateway/accounts.ts'
import type { RunningBackend } from './server.ts'
import { founders } from './testDatabase.ts'

export const testPassword = 'parol-123'
/** One for all: it takes as long to make as the rest of a pharmacy. */
const passwordHash = hashPassword(testPassword)

export type SignedIn = { id: string; session: Session; client: SupabaseClient }
export type Pharmacy = Awaited<ReturnType<typeof addPharmacy>>

/** A client as an installed application has it; with a session it is signed in. */
export async function clientOf(backend: Pick<RunningBackend, 'url' | 'anonKey'>, session?: Session): Promise<SupabaseClient> {
  const client = createClient(backend.url, backend.anonKey, { auth: { persistSession: false, autoRefreshToken: false } })
  if (session) {
    const { error } = await client.auth.setSession(session)
    if (error) throw error
  }
  return client
}

/** For tests of today and yesterday, which may be one. It changes the schema, so their database is their own. */
export const forgetPublicHolidays = ({ database }: Pick<RunningBackend, 'database'>) =>
  database.owner.exec(`create or replace function app.is_public_holiday(day date) returns boolean language sql stable as 'select false'`)

/**
 * A pharmacy with two branches and its people, all signed in. Manager and employee work in the first branch. They can sign in again
 * with the pharmacy's code, the name of their role and the test password.
 */
export async function addPharmacy({ database, accounts, ...backend }: RunningBackend) {
  const { insert, newPharmacy } = founders(database)
  const { id, newBranch, hire, director } = await newPharmacy()
  const branches: [string, string] = [await newBranch(), await newBranch('Yunusobod')]

  async function signIn(person: { id: string }): Promise<SignedIn> {
    await insert('auth.accounts', { id: person.id, password_hash: await passwordHash })
    await database.owner.query('update profiles set username = role where user_id = $1', [person.id])
    const session = await accounts.openSession(person.id)
    return { id: person.id, session, client: await clientOf(backend, session) }
  }
  const { rows } = await database.owner.query<{ code: string }>('select code from pharmacies where id = $1', [id])
  return {
    id,
    code: rows[0]?.code ?? '',
    branches,
    director: await signIn(director),
    manager: await signIn(await hire('menejer', branches[0])),
    employee: await signIn(await hire('xodim', branches[0])),
  }
}
