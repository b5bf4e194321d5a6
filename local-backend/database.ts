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
  // The embedded database has less stack than it believes: with its own limit, endless recursion of triggers hangs the process.
  await owner.exec(`set timezone = 'Asia/Tashkent'; set search_path = public, app; set max_stack_depth = '250kB'`)
  return {
    owner,
    as: (claims, work) =>
      owner.transaction(async (tx) => {
        try {
          await tx.query(`select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)`, [
            claims.role,
            JSON.stringify(claims),
          ])
          const result = await work(tx)
          if (!(await answers(tx))) throw new Error('A statement of the transaction overflowed the stack')
          return result
        } catch (error) {
          await release(tx)
          throw error
        }
      }),
    close: () => owner.close(),
  }
}

// A statement can still overflow the stack (JSON nested thousands of levels deep). It may then end without rows and without an error,
// and so do the ones after it, the commit included: a lost write would look like a success, to the next caller too.

const answers = async (tx: Transaction) => (await tx.query('select 1')).rows.length === 1

/** Sets the connection free from whatever failed on it, and leaves an empty transaction for the caller to roll back. */
async function release(tx: Transaction): Promise<void> {
  for (let attempt = 0; attempt < 5; attempt++) {
    try {
      await tx.exec('rollback; begin')
      if (await answers(tx)) return
    } catch {
      // still the old failure: the next attempt gets further
    }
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
