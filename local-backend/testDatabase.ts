import { randomUUID } from 'node:crypto'
import type { Claims, Database, Transaction } from './database.ts'
import { openTemporaryData, type Store } from './dataFolder.ts'

type Row = Record<string, unknown>
export type Person = { id: string; claims: Claims }

export const anonymous: Person = { id: '', claims: { role: 'anon' } }

// Each test file loads its modules anew, so what they share lies with the worker.
const worker = globalThis as { testData?: Promise<{ store: Store; empty(): Promise<void> }> }

async function openWorkersData() {
  const store = await openTemporaryData('schema')
  const { owner } = store.database
  const filledTables = async () => {
    const { rows } = await owner.query<{ name: string }>(
      `select oid::regclass::text as name from pg_class where relkind = 'r' and pg_relation_size(oid) > 0
         and relnamespace not in ('pg_catalog'::regnamespace, 'information_schema'::regnamespace)`,
    )
    return rows.map(({ name }) => name)
  }
  const filledBySchema = await filledTables()
  async function empty() {
    const tables = (await filledTables()).filter((name) => !filledBySchema.includes(name))
    await owner.exec(`set session_replication_role = replica; ${tables.map((name) => `delete from ${name};`).join(' ')}
      set session_replication_role = default`)
  }
  return { store, empty }
}

/**
 * The schema without any pharmacy. All test files of a worker share the database, one after another, and each finds it empty. Who changes
 * the schema itself takes one of his own with `openTemporaryData`.
 */
export async function openEmptyData(): Promise<Store> {
  worker.testData ??= openWorkersData()
  const { store, empty } = await worker.testData
  await empty()
  return { ...store, close: async () => {} }
}

/** A database with the whole schema, and short ways to set up a pharmacy and to speak for its people. */
export async function openTestDatabase(store?: Store) {
  const { database, close } = store ?? (await openEmptyData())
  return { database, ...speakers(database), ...founders(database), close }
}

function speakers(database: Database) {
  /** The rows that a statement answers when this person sends it, at this moment if one is given. */
  async function ask<T = Row>(person: Person, sql: string, params: unknown[] = [], now?: string): Promise<T[]> {
    return database.as(person.claims, async (tx) => {
      if (now) await setClock(tx, now)
      return (await tx.query<T>(sql, params)).rows
    })
  }
  /** The code and text of the refusal, or 'ok'. */
  async function tryTo(person: Person, sql: string, params: unknown[] = []): Promise<string> {
    try {
      await ask(person, sql, params)
      return 'ok'
    } catch (error) {
      const { code, message } = error as { code: string; message: string }
      return `${code} ${message}`
    }
  }
  /** What is really stored, whoever may see it. */
  async function stored<T = Row>(sql: string, params: unknown[] = []): Promise<T[]> {
    return (await database.owner.query<T>(sql, params)).rows
  }
  return { ask, tryTo, stored }
}

const setClock = (tx: Transaction, now: string) => tx.query(`select set_config('app.now', $1, true)`, [now])

export function founders(database: Database) {
  const insert = async (table: string, row: Row): Promise<string> => {
    const columns = Object.keys(row)
    const values = columns.map((_, i) => `$${i + 1}`)
    const { rows } = await database.owner.query<{ id: string }>(
      `insert into ${table} (${columns}) values (${values}) returning id`,
      Object.values(row),
    )
    if (!rows[0]) throw new Error(`no row in ${table}`)
    return rows[0].id
  }

  async function newPharmacy() {
    const number = Math.floor(Math.random() * 900_000) + 100_000
    const pharmacy = await insert('pharmacies', {
      code: String(number),
      name: 'Shifo',
      inn: `305${number}`,
      director_name: 'Aziza Karimova',
      phone: '+998 90 123 45 67',
    })
    const newBranch = (nom = 'Chilonzor') => insert('branches', { pharmacy_id: pharmacy, nom })
    const hire = async (role: 'direktor' | 'menejer' | 'xodim', branch: string | null, more: Row = {}): Promise<Person> => {
      const id = randomUUID()
      const [username, ism] = [`u_${id.slice(0, 8)}`, `${role} ${id.slice(0, 4)}`]
      await insert('profiles', { pharmacy_id: pharmacy, user_id: id, username, ism, role, branch_id: branch, ...more })
      return { id, claims: { role: 'authenticated', sub: id } }
    }
    return { id: pharmacy, newBranch, hire, director: await hire('direktor', null) }
  }
  return { insert, newPharmacy }
}
