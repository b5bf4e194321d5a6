import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Random, seededRandom } from '../../demo/random.ts'
import { openTestDatabase } from '../../testDatabase.ts'

let test: Awaited<ReturnType<typeof openTestDatabase>>

beforeAll(async () => {
  test = await openTestDatabase()
})
afterAll(() => test.close())

const seed = process.env.SEED ?? String(Math.floor(Math.random() * 1e9))
const date = (dayOfMonth: number) => `2026-03-${String(dayOfMonth).padStart(2, '0')}`

/** One random write: a new record, a correction or a deletion. Some are refused, as a second sale of a day is. */
async function writeSomething(
  random: Random,
  branches: string[],
  director: { ask(sql: string, params: unknown[]): Promise<unknown> },
  id: string,
) {
  const branch = random.pick(branches)
  const sana = date(random.whole(1, 20))
  const amount = () => random.pick([0, random.whole(1, 900_000), random.whole(1, 900_000) / 100])
  const anyOf = (table: string) =>
    `(select id from ${table} where not is_deleted order by md5(id::text || '${random.whole(0, 1e6)}') limit 1)`
  const turi = random.pick(['Ijara', 'Doctor Bonus', 'Xodim qarzi', null])

  const writes: [string, unknown[]][] = [
    [
      `insert into sales (id, user_id, branch_id, sana, naxt, click, uyga_pul, ortiqcha_summa, qora_kassa) values ($1, $2, $3, $4, $5, $6, $7, $8, $9)`,
      [random.uuid(), id, branch, sana, amount(), amount(), amount(), amount(), amount()],
    ],
    [
      `insert into expenses (id, created_by, branch_id, sana, miqdor, turi, source) values ($1, $2, $3, $4, $5, $6, $7)`,
      [random.uuid(), id, branch, sana, random.pick([1, -1]) * amount(), turi, random.pick(['branch', 'branch', 'director'])],
    ],
    [
      `insert into customer_returns (id, branch_id, sana, summa) values ($1, $2, $3, $4)`,
      [random.uuid(), branch, sana, random.whole(1, 900_000)],
    ],
    [`update sales set uyga_pul = $1, ortiqcha_summa = $2, naxt = $3 where id = ${anyOf('sales')}`, [amount(), amount(), amount()]],
    [`update sales set branch_id = $1, sana = $2 where id = ${anyOf('sales')}`, [branch, sana]],
    [`select audit_soft_delete('sales', ${anyOf('sales')}::text, 'sinov uchun')`, []],
    [`select audit_soft_delete('expenses', ${anyOf('expenses')}::text, 'sinov uchun')`, []],
    [`delete from expenses where id = ${anyOf('expenses')}`, []],
    [`select asset_action($1, $2, $3, null)`, [branch, random.pick(['deposit', 'edit']), amount()]],
    [
      `insert into expired_products (branch_id, year, month, amount, sana) values ($1, 2026, $2, $3, $4)
       on conflict (branch_id, year, month) do update set amount = excluded.amount, sana = excluded.sana`,
      [branch, random.whole(1, 3), amount() + 1, sana],
    ],
    [`update expired_products set branch_id = $1 where month = $2`, [branch, random.whole(1, 3)]],
  ]
  const [sql, params] = random.pick(writes)
  await director.ask(sql, params)
}

const refusals = ['23505', 'P0001']

it(`keeps every balance equal to its records, whatever is written (seed ${seed})`, async () => {
  const random = seededRandom(seed)
  const pharmacy = await test.newPharmacy()
  const branches = [await pharmacy.newBranch('Chilonzor'), await pharmacy.newBranch('Yunusobod')]
  const director = {
    ask: (sql: string, params: unknown[]) => test.ask(pharmacy.director, sql, params, `${date(random.whole(1, 28))}T10:00:00+05:00`),
  }
  // Before all that follows: what is older than a reserve does not change it.
  for (const branch of branches)
    await test.ask(pharmacy.director, `select asset_action($1, 'init', 10000000, null)`, [branch], `${date(1)}T00:00:00+05:00`)

  const outcomes = { stored: 0, refused: 0 }
  async function writeFromPhone() {
    for (let i = 0; i < 10; i++) {
      try {
        await writeSomething(random, branches, director, pharmacy.director.id)
        outcomes.stored++
      } catch (error) {
        if (!refusals.includes((error as { code: string }).code)) throw error
        outcomes.refused++
      }
    }
  }
  await Promise.all(Array.from({ length: 40 }, writeFromPhone))
  expect(outcomes.stored).toBeGreaterThan(200)

  const wrongCash = await test.stored(
    `with moved as (
       select branch_id, uyga_pul + ortiqcha_summa - qora_kassa as amount, ortiqcha_summa as surplus from sales where not is_deleted
       union all select branch_id, -summa, 0 from customer_returns where not is_deleted
       union all select branch_id, -miqdor, 0 from expenses
         where not is_deleted and source = 'branch' and coalesce(turi, '') <> 'Xodim qarzi'
     )
     select b.branch_id, current_balance, surplus_balance, sum(amount), sum(surplus)
     from cash_ledger_balances b left join moved using (branch_id) where branch_id = any ($1)
     group by b.branch_id having current_balance <> coalesce(sum(amount), 0) or surplus_balance <> coalesce(sum(surplus), 0)`,
    [branches],
  )
  expect(wrongCash).toEqual([])

  const days = 'select * from app.money_days where branch_id = any ($1)'
  const fromRecords = `select * from app.money_of($1, '-infinity', 'infinity')`
  const wrongDays = await test.stored(`(${days} except ${fromRecords}) union all (${fromRecords} except ${days})`, [branches])
  expect(wrongDays).toEqual([])

  const brokenLedger = await test.stored(
    `select * from (
       select *, lag(balance_after, 1, 0::numeric) over (partition by branch_id order by id) as previous from cash_ledger where branch_id = any ($1)
     ) l where balance_before <> previous or balance_after <> balance_before + case direction when 'in' then amount else -amount end`,
    [branches],
  )
  expect(brokenLedger).toEqual([])

  const wrongReserve = await test.stored(
    `with logs as (
       select *, sum(delta) over (partition by branch_id order by sana, created_at, id) as running from branch_asset_logs where not is_deleted
     ), goods as (
       select branch_id, -(naxt + click + uyga_pul + ortiqcha_summa) as amount from sales where not is_deleted
       union all select branch_id, summa from customer_returns where not is_deleted
       union all select branch_id, delta from logs where type in ('init', 'deposit', 'expired') or note like 'Qo''lda tahrirlash%'
     )
     select branch_id, current_balance from branch_assets a where branch_id = any ($1) and (
       current_balance <> (select sum(amount) from goods g where g.branch_id = a.branch_id)
       or exists (select from logs l where l.branch_id = a.branch_id and (balance_after <> running or balance_before <> running - delta))
     )`,
    [branches],
  )
  expect(wrongReserve).toEqual([])
}, 60_000)

it('takes no list that would make everybody wait', async () => {
  const { director, newBranch } = await test.newPharmacy()
  const branch = await newBranch()
  const write = (columns: string, values: string, rows: number) =>
    test.tryTo(director, `insert into ${columns} select ${values} from generate_series(1, ${rows}) n`)
  const sale = ['sales (branch_id, user_id, sana)', `'${branch}', auth.uid(), date '2026-03-01' + n`] as const
  const expense = ['expenses (branch_id, sana, miqdor)', `'${branch}', '2026-03-01', n`] as const
  expect([await write(...expense, 101), await write(...sale, 11)]).toEqual(Array(2).fill(expect.stringContaining("bunchalik ko'p")))
  expect([await write(...expense, 100), await write(...sale, 10)]).toEqual(['ok', 'ok'])
})

it('names who made a record when its sender names nobody', async () => {
  const { hire, newBranch } = await test.newPharmacy()
  const branch = await newBranch()
  const [manager, employee] = [await hire('menejer', branch), await hire('xodim', branch)]
  const own = `'${employee.id}', '${branch}'`
  const records: [columns: string, values: string, author: string][] = [
    ['salary_payments (user_id, branch_id, oy, yil, jami_maosh, paid_amount', `${own}, 3, 2026, 1, 1`, 'paid_by'],
    ['employee_bonuses (user_id, branch_id, amount', `${own}, 1`, 'given_by'],
    ['employee_loans (user_id, branch_id, miqdor', `${own}, 1`, 'created_by'],
    ['expenses (turi, branch_id, sana, miqdor', `'Ijara', '${branch}', '2026-03-10', 1`, 'created_by'],
  ]
  for (const [columns, values, author] of records) {
    const [row] = await test.ask(manager, `insert into ${columns}, ${author}) values (${values}, null) returning ${author}`)
    expect(row).toEqual({ [author]: manager.id })
  }
  const removal = 'update employee_loans set is_deleted = true, deleted_by = $1 where created_by = $2 returning deleted_by'
  expect(await test.ask(manager, removal, [employee.id, manager.id])).toEqual([{ deleted_by: manager.id }])
})
