import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { PGlite, type Transaction } from '@electric-sql/pglite'

/** Who a request speaks for. `sub` is the account, `session_id` its session. */
export type Claims = { role: 'anon' | 'authenticated' | 'service_role'; sub?: string; session_id?: string }

export type Database = {
  /** Runs one transaction with the caller's role and claims, so that row rules and grants hold. Every request goes through here. */
  as<T>(claims: Claims, work: (tx: Transaction) => Promise<T>): Promise<T>
  /** The owner's connection, free of all rules: for the gateway's own tables, the schema and the demo, never for a request. */
  owner: PGlite
  close(): Promise<void>
}

export const schemaFolder = fileURLToPath(new URL('./schema', import.meta.url))

/** Opens a data folder, or a database in memory when there is none. Its user takes care that a folder is opened by one process only. */
export async function openDatabase(dataDir?: string): Promise<Database> {
  const owner = await PGlite.create({ dataDir })
  await owner.exec(`set timezone = 'Asia/Tashkent'; set search_path = public, app`)
  return {
    owner,
    as: (claims, work) =>
      owner.transaction(async (tx) => {
        await tx.query(`select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)`, [
          claims.role,
          JSON.stringify(claims),
        ])
        return work(tx)
      }),
    close: () => owner.close(),
  }
}

/** The schema's files in the order in which they are loaded: by name, a folder's files where the folder stands. */
export function schemaFiles(folder = schemaFolder): string[] {
  return readdirSync(folder, { withFileTypes: true })
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entry) => {
      const path = join(folder, entry.name)
      if (entry.isDirectory()) return schemaFiles(path)
      return entry.name.endsWith('.sql') ? [path] : []
    })
}

export async function createSchema(owner: PGlite): Promise<void> {
  for (const file of schemaFiles()) {
    try {
      await owner.exec(readFileSync(file, 'utf8'))
    } catch (error) {
      throw new Error(`${file}: ${error instanceof Error ? error.message : error}`, { cause: error })
    }
  }
}
