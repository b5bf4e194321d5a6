import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import type { Session } from './gateway/accounts.ts'
import type { RunningBackend } from './server.ts'

export type Person = { id: string; session: Session; client: SupabaseClient }
export type Pharmacy = { id: string; branches: [string, string]; director: Person; manager: Person; employee: Person }

/** A client as an installed application has it; with a session it is signed in. */
export async function clientOf(backend: RunningBackend, session?: Session): Promise<SupabaseClient> {
  const client = createClient(backend.url, backend.anonKey, { auth: { persistSession: false, autoRefreshToken: false } })
  if (session) {
    const { error } = await client.auth.setSession(session)
    if (error) throw error
  }
  return client
}

/** Writes a pharmacy with two branches; its manager and its employee work in the first. */
export async function addPharmacy(backend: RunningBackend, code: string): Promise<Pharmacy> {
  const { owner } = backend.database
  const idOf = async (query: string, values: unknown[]) =>
    (await owner.query<{ id: string }>(`${query} returning id`, values)).rows[0]?.id ?? ''
  const id = await idOf(
    `insert into pharmacies (code, name, inn, director_name, phone) values ($1::text, 'Dorixona ' || $1, '111' || $1, 'Direktor', '+998 90 123 45 67')`,
    [code],
  )
  const addBranch = (nom: string) => idOf('insert into branches (pharmacy_id, nom) values ($1, $2)', [id, nom])
  const branches: Pharmacy['branches'] = [await addBranch('Chilonzor'), await addBranch('Yunusobod')]

  async function addPerson(role: string, branch: string | null): Promise<Person> {
    const account = await backend.accounts.create('parol-123')
    await owner.query('insert into profiles (pharmacy_id, user_id, ism, role, branch_id) values ($1, $2, $3, $3, $4)', [
      id,
      account,
      role,
      branch,
    ])
    const session = await backend.accounts.openSession(account)
    return { id: account, session, client: await clientOf(backend, session) }
  }
  return {
    id,
    branches,
    director: await addPerson('direktor', null),
    manager: await addPerson('menejer', branches[0]),
    employee: await addPerson('xodim', branches[0]),
  }
}
