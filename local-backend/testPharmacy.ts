import { randomUUID } from 'node:crypto'
import type { Store } from './dataFolder.ts'
import { openTestDatabase, type Person } from './testDatabase.ts'

/** An ordinary day of these tests, and its noon. */
export const day = '2026-03-10'
export const noon = `${day}T12:00:00+05:00`
/** What every branch's reserve begins with. */
export const opening = 1_000_000

export type Values = Record<string, unknown>
export type LedgerBranch = Awaited<ReturnType<Awaited<ReturnType<typeof openPharmacy>>['newBranch']>>

/** For the tests of an area's rules: a database with one pharmacy, and branches whose ledgers tell in short words what records moved. */
export async function openPharmacy(store?: Store) {
  const test = await openTestDatabase(store)
  const pharmacy = await test.newPharmacy()
  const { director } = pharmacy

  const remove = (table: string, id: string) => test.ask(director, `select audit_soft_delete($1, $2, 'xato kiritilgan')`, [table, id], noon)

  /** "ok", or why the person may not put a file there. */
  const storeFile = (person: Person, bucket: string, path: string) =>
    test.tryTo(
      person,
      `insert into storage.objects (bucket, path, content, content_type, size) values ($1, $2, gen_random_uuid(), 'image/png', 1)`,
      [bucket, path],
    )

  /** A branch with a manager and a reserve of one million, which was there before anything that happens at noon. */
  async function newBranch() {
    const id = await pharmacy.newBranch()
    const manager = await pharmacy.hire('menejer', id)
    await test.ask(director, `select asset_action($1, 'init', $2, null)`, [id, opening], `${day}T11:59:00+05:00`)

    /** Stores a record of this branch as the person's phone would, and answers its id. */
    async function save(person: Person, table: string, row: Values, now = noon): Promise<string> {
      const full: Values = { id: randomUUID(), branch_id: id, ...row }
      const columns = Object.keys(full)
      await test.ask(person, `insert into ${table} (${columns}) values (${columns.map((_, i) => `$${i + 1}`)})`, Object.values(full), now)
      return String(full.id)
    }

    async function texts(sql: string): Promise<string[]> {
      return (await test.stored<{ row: string }>(sql, [id])).map(({ row }) => row)
    }
    const cashSql = `select concat_ws(' ', category, direction, amount, to_char(sana, 'MM-DD'), note) as row from cash_ledger where branch_id = $1`

    return {
      id,
      manager,
      save,
      saveSale: (amounts: Values, sana = day) => save(manager, 'sales', { user_id: manager.id, sana, ...amounts }),
      /** "category direction amount day note" of what moved the second cash and counts. */
      cash: () => texts(`${cashSql} and reversed_at is null and reversal_of_id is null order by id`),
      /** The same of what was taken back, and of the rows that took it back. */
      takenBack: () => texts(`${cashSql} and (reversed_at is not null or reversal_of_id is not null) order by id`),
      /** "type amount change day note" of the reserve's rows after its opening. */
      reserve: () =>
        texts(`select concat_ws(' ', type, amount, balance_after - balance_before, to_char(sana, 'MM-DD'), note) as row
          from branch_asset_logs where branch_id = $1 and not is_deleted and type <> 'init' order by created_at, id`),
      async balances() {
        const [row] = await test.stored<{ cash: number; surplus: number; reserve: number }>(
          `select c.current_balance::float8 as cash, surplus_balance::float8 as surplus, a.current_balance::float8 as reserve
           from cash_ledger_balances c join branch_assets a using (branch_id) where branch_id = $1`,
          [id],
        )
        return row
      },
    }
  }

  return { ...test, pharmacy, director, newBranch, remove, storeFile }
}
