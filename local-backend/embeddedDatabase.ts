import { PGlite } from '@electric-sql/pglite'
import type { Database, Transaction } from './database.ts'

/** Truth values and bytes that come as texts stay as they are: the database reads them, and refuses them. */
const asTexts = { 16: String, 17: String }

/** Opens a data folder, or a database in memory when there is none. Its user takes care that a folder is opened by one process only. */
export async function openDatabase(dataDir?: string): Promise<Database> {
  const owner = await PGlite.create({ dataDir, serializers: asTexts })
  // The embedded database has less stack than it believes: with its own limit, endless recursion of triggers hangs the process.
  await owner.exec(
    `set timezone = 'Asia/Tashkent'; set search_path = public, app; set max_stack_depth = '250kB'; set app.plays_operators = 'on'`,
  )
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
