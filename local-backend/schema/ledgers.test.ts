import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { openTestDatabase, type Person } from '../testDatabase.ts'

let test: Awaited<ReturnType<typeof openTestDatabase>>
let pharmacy: Awaited<ReturnType<typeof test.newPharmacy>>
let branch: string
let manager: Person

beforeAll(async () => {
  test = await openTestDatabase()
  pharmacy = await test.newPharmacy()
})
afterAll(() => test.close())

const day = '2026-03-10'
const noon = `${day}T12:00:00+05:00`
const initial = 1_000_000

/** A new branch for every test, with a reserve of one million. */
beforeEach(async () => {
  branch = await pharmacy.newBranch()
  manager = await pharmacy.hire('menejer', branch)
  await test.ask(pharmacy.director, 'select asset_action($1, $2, $3, null)', [branch, 'init', initial], noon)
})

type Values = Record<string, unknown>

async function save(person: Person, table: string, row: Values, now = noon): Promise<string> {
  const full: Values = { id: randomUUID(), branch_id: branch, ...row }
  const columns = Object.keys(full)
  await test.ask(person, `insert into ${table} (${columns}) values (${columns.map((_, i) => `$${i + 1}`)})`, Object.values(full), now)
  return String(full.id)
}

const saveSale = (amounts: Values, sana = day) => save(manager, 'sales', { user_id: manager.id, sana, ...amounts })
const remove = (table: string, id: string) =>
  test.ask(pharmacy.director, `select audit_soft_delete($1, $2, 'xato kiritilgan')`, [table, id], noon)

const cashRows = (live = true) =>
  test.stored<{ row: string }>(
    `select concat_ws(' ', category, direction, amount, to_char(sana, 'MM-DD'), note) as row from cash_ledger
     where branch_id = $1 and ($2 = (reversed_at is null and reversal_of_id is null)) order by occurred_at, id`,
    [branch, live],
  )
const reserveRows = () =>
  test.stored<{ row: string }>(
    `select concat_ws(' ', type, amount, balance_after - balance_before, to_char(sana, 'MM-DD'), note) as row from branch_asset_logs
     where branch_id = $1 and not is_deleted and type <> 'init' order by created_at, id`,
    [branch],
  )
const texts = (rows: { row: string }[]) => rows.map(({ row }) => row)

async function balances() {
  const [row] = await test.stored<{ cash: string; surplus: string; reserve: string }>(
    `select c.current_balance as cash, surplus_balance as surplus, a.current_balance as reserve
     from cash_ledger_balances c join branch_assets a using (branch_id) where branch_id = $1`,
    [branch],
  )
  return { cash: Number(row?.cash), surplus: Number(row?.surplus), reserve: Number(row?.reserve) }
}

describe('what a record moves', () => {
  const spent = { sana: day, miqdor: 70, sabab: 'iyul uchun' }
  const cases: [string, string, Values, { cash?: string[]; reserve?: string[] }][] = [
    [
      'a sale',
      'sales',
      { sana: day, naxt: 500, humo: 40, uzkard: 30, click: 20, uyga_pul: 100, ortiqcha_summa: 7, qora_kassa: 60 },
      {
        cash: ['sale_second_cash in 100 03-10', 'surplus in 7 03-10', 'qora_kassa_out out 60 03-10'],
        reserve: ['sale_expense 697 -697 03-10 Savdo (avto)'],
      },
    ],
    ['a sale without second cash', 'sales', { sana: day, naxt: 500 }, { reserve: ['sale_expense 500 -500 03-10 Savdo (avto)'] }],
    [
      'an expense',
      'expenses',
      { ...spent, turi: 'Ijara' },
      { cash: ['expense out 70 03-10 iyul uchun'], reserve: ['expense 70 0 03-10 Xarajat (avto): Ijara'] },
    ],
    [
      'a bonus of an employee',
      'expenses',
      { ...spent, turi: 'Bonus' },
      { cash: ['expense out 70 03-10 iyul uchun'], reserve: ['expense 70 0 03-10 Xarajat (avto): Bonus'] },
    ],
    [
      'a bonus of a doctor',
      'expenses',
      { ...spent, turi: 'doktor_bonus' },
      { cash: ['doctor_bonus out 70 03-10 iyul uchun'], reserve: ['expense 70 0 03-10 Xarajat (avto): doktor_bonus'] },
    ],
    [
      'a corrected expense',
      'expenses',
      { ...spent, miqdor: -70 },
      { cash: ['expense in 70 03-10 iyul uchun'], reserve: ['expense 70 0 03-10 Xarajat (avto): Boshqa'] },
    ],
    ["an expense from the director's money", 'expenses', { ...spent, turi: 'Ijara', source: 'director' }, {}],
    ['an earlier goods arrival', 'expenses', { ...spent, turi: 'supplier_expense' }, {}],
    ['a note of a loan', 'expenses', { ...spent, turi: 'xodim qarzi: Ali' }, {}],
    ['another note of a loan', 'expenses', { ...spent, turi: 'Qarz' }, { reserve: ['expense 70 0 03-10 Xarajat (avto): Qarz'] }],
    ['a return by a customer', 'customer_returns', { sana: day, summa: 25, izoh: 'sana' }, { cash: ['customer_return out 25 03-10 sana'] }],
    [
      'expired goods',
      'expired_products',
      { year: 2026, month: 3, amount: 90, sana: day, note: 'sirop' },
      { reserve: ['expired 90 -90 03-10 sirop'] },
    ],
  ]

  it.each(cases)('%s', async (_, table, row, { cash = [], reserve = [] }) => {
    await save(pharmacy.director, table, table === 'sales' ? { user_id: manager.id, ...row } : row)
    expect(texts(await cashRows())).toEqual(cash)
    expect(texts(await reserveRows())).toEqual(reserve)
  })

  it('leaves the reserve alone until it is set up', async () => {
    await test.ask(pharmacy.director, `select asset_action($1, 'delete', null, 'yopildi')`, [branch], noon)
    const sale = await saveSale({ naxt: 500 })
    await remove('sales', sale)
    expect(texts(await reserveRows())).toEqual(['adjust 1000000 -1000000 03-10 yopildi'])
    expect((await balances()).reserve).toBe(0)
  })
})

describe('corrections', () => {
  it('takes a sale back and posts it anew when its second cash changes', async () => {
    const sale = await saveSale({ naxt: 500, uyga_pul: 100, ortiqcha_summa: 7, qora_kassa: 60 })
    await test.ask(pharmacy.director, 'update sales set uyga_pul = 150, naxt = 400 where id = $1', [sale], noon)
    expect(texts(await cashRows())).toEqual(['sale_second_cash in 150 03-10', 'surplus in 7 03-10', 'qora_kassa_out out 60 03-10'])
    expect((await cashRows(false)).length).toBe(6)
    expect(texts(await reserveRows())).toEqual(['sale_expense 557 -557 03-10 Savdo (avto)'])
    expect(await balances()).toEqual({ cash: 97, surplus: 7, reserve: initial - 557 })

    await remove('sales', sale)
    expect(texts(await cashRows())).toEqual([])
    expect(await balances()).toEqual({ cash: 0, surplus: 0, reserve: initial })
  })

  it('leaves the second cash alone when only the till changes', async () => {
    const sale = await saveSale({ naxt: 500, uyga_pul: 100 })
    await test.ask(pharmacy.director, 'update sales set naxt = 400, uyga_pul = 100 where id = $1', [sale], noon)
    expect(await cashRows(false)).toEqual([])
  })

  it('moves a sale with its money to another branch', async () => {
    const sale = await saveSale({ naxt: 500, uyga_pul: 100 })
    const other = await pharmacy.newBranch()
    await test.ask(pharmacy.director, `select asset_action($1, 'init', 5000, null)`, [other], noon)
    await test.ask(pharmacy.director, 'update sales set branch_id = $2 where id = $1', [sale, other], noon)
    expect(await balances()).toEqual({ cash: 0, surplus: 0, reserve: initial })
    branch = other
    expect(await balances()).toEqual({ cash: 100, surplus: 0, reserve: 4400 })
  })

  it('brings an expense back into the cash when it is deleted, by either road', async () => {
    const expense = await save(manager, 'expenses', { sana: day, miqdor: 70, turi: 'Ijara' })
    await remove('expenses', expense)
    const bonus = await save(manager, 'expenses', { sana: day, miqdor: 30, turi: 'Doctor Bonus', created_by: manager.id })
    await test.ask(manager, 'delete from expenses where id = $1', [bonus], noon)
    expect((await balances()).cash).toBe(0)
    expect(texts(await cashRows())).toEqual([])
    expect(texts(await reserveRows()).filter((row) => row.startsWith('adjust'))).toEqual([
      "adjust 70 0 03-10 Xarajat o'chirildi — qaytarildi",
      "adjust 30 0 03-10 Xarajat o'chirildi — qaytarildi",
    ])
  })

  it('follows an expense whose amount and day are corrected', async () => {
    const expense = await save(manager, 'expenses', { sana: day, miqdor: 70, turi: 'Oylik' })
    await test.stored(`update expenses set miqdor = 90, sana = '2026-03-12' where id = $1`, [expense])
    expect(texts(await cashRows())).toEqual(['expense out 90 03-12'])
    expect(texts(await reserveRows())).toEqual(['expense 90 0 03-12 Xarajat (avto): Oylik'])
    expect((await balances()).cash).toBe(-90)
  })

  it("deletes a doctor's payment with its expense", async () => {
    const expense = await save(manager, 'expenses', { sana: day, miqdor: 30, turi: 'Doctor Bonus' })
    const own = { pharmacy_id: pharmacy.id, branch_id: branch }
    const doctor_id = await test.insert('doctors', { ...own, ism: 'Karim' })
    const paid = { ...own, doctor_id, amount: 30, sana: day, transaction_date: day, expense_id: expense }
    await remove('doctor_bonus_payments', await test.insert('doctor_bonus_payments', paid))
    expect(texts(await cashRows())).toEqual([])
    expect((await balances()).cash).toBe(0)
  })

  it('touches no money of another record with the same id', async () => {
    const sale = await saveSale({ naxt: 500, uyga_pul: 100 })
    await save(manager, 'expenses', { id: sale, sana: day, miqdor: 30, turi: 'Doctor Bonus', created_by: manager.id })
    await test.ask(manager, 'delete from expenses where id = $1', [sale], noon)
    expect(texts(await cashRows())).toEqual(['sale_second_cash in 100 03-10'])

    const [log] = await test.stored<{ id: string }>('select id from branch_asset_logs where sale_id = $1', [sale])
    await save(manager, 'expired_products', { year: 2026, month: 3, amount: 1, sana: day })
    await test.ask(manager, 'update expired_products set id = $1', [log?.id], noon)
    expect((await balances()).reserve).toBe(initial - 601)
  })

  it("replaces a month's expired goods", async () => {
    const month = `insert into expired_products (branch_id, year, month, amount, sana) values ($1, 2026, 3, $2, $3)
      on conflict (branch_id, year, month) do update set amount = excluded.amount, sana = excluded.sana`
    await test.ask(manager, month, [branch, 90, day], noon)
    await test.ask(manager, month, [branch, 50, '2026-03-12'], noon)
    expect(texts(await reserveRows())).toEqual(['expired 50 -50 03-12'])
    expect((await balances()).reserve).toBe(initial - 50)
  })

  it('sets the reserve by hand', async () => {
    const steps: [string, number | null, string | null, number, string][] = [
      ['deposit', 500, null, initial + 500, 'deposit 500 500 03-10'],
      ['edit', 300, 'sanoq', 300, "adjust 1000200 -1000200 03-10 Qo'lda tahrirlash: sanoq"],
      ['edit', 800, null, 800, "adjust 500 500 03-10 Qo'lda tahrirlash"],
      ['delete', null, null, 0, 'adjust 800 -800 03-10'],
    ]
    for (const [action, amount, note, balance, row] of steps) {
      await test.ask(pharmacy.director, 'select asset_action($1, $2, $3, $4)', [branch, action, amount, note], noon)
      expect((await balances()).reserve).toBe(balance)
      expect(texts(await reserveRows()).at(-1)).toBe(row)
    }
    await test.ask(pharmacy.director, `select asset_action($1, 'init', 700, null)`, [branch], noon)
    expect((await balances()).reserve).toBe(700)
  })
})

describe('the shift day', () => {
  it('is the first day without a sale', async () => {
    for (const sana of ['2026-03-10', '2026-03-11', '2026-03-13']) await saveSale({ naxt: 500 }, sana)
    const sale = await saveSale({ naxt: 500 }, '2026-03-15')
    const shiftDay = async (sana: string) => {
      const [row] = await test.ask<{ day: string }>(manager, 'select smena_sana_preview($1, $2)::text as day', [branch, sana])
      return row?.day
    }
    const expected = { '2026-03-09': '2026-03-09', '2026-03-10': '2026-03-12', '2026-03-13': '2026-03-14', '2026-03-15': '2026-03-16' }
    for (const [sent, stored] of Object.entries(expected)) expect(await shiftDay(sent)).toBe(stored)
    await remove('sales', sale)
    expect(await shiftDay('2026-03-15')).toBe('2026-03-15')
  })

  it('takes the later records of a closed day, but no sale and no return that belongs to it', async () => {
    const sale = await saveSale({ naxt: 500 })
    const booked = async (table: string, row: Values) => {
      const id = await save(manager, table, { sana: day, ...row })
      const [stored] = await test.stored<{ sana: string }>(`select sana::text from ${table} where id = $1`, [id])
      return stored?.sana
    }
    expect(await booked('expenses', { miqdor: 10 })).toBe('2026-03-11')
    expect(await booked('customer_returns', { summa: 10 })).toBe('2026-03-11')
    expect(await booked('customer_returns', { summa: 10, sale_id: sale })).toBe(day)
    const arrival = await save(pharmacy.director, 'expenses', { sana: day, miqdor: 10, turi: 'supplier_expense' })
    expect(await test.stored(`select sana::text from expenses where id = $1`, [arrival])).toEqual([{ sana: day }])
    expect(texts(await cashRows())).toEqual(['expense out 10 03-11', 'customer_return out 10 03-11', 'customer_return out 10 03-10'])
  })
})

describe('a record sent twice', () => {
  const sale = { naxt: 500, uyga_pul: 100 }

  it('counts once', async () => {
    const id = randomUUID()
    const replay = `insert into sales (id, client_event_id, user_id, branch_id, sana, uyga_pul) values ($1, $1, $2, $3, $4, 100)
      on conflict (client_event_id) do nothing`
    for (const _ of [1, 2]) await test.ask(manager, replay, [id, manager.id, branch, day])
    const expense = `insert into expenses (client_event_id, branch_id, sana, miqdor) values ($1, $2, $3, 30) on conflict (client_event_id) do nothing`
    for (const _ of [1, 2]) await test.ask(manager, expense, [id, branch, day])
    expect((await balances()).cash).toBe(70)
  })

  it('is stored by an upsert, which changes nothing for staff when the row is there', async () => {
    const id = randomUUID()
    const upsert = (amount: number) =>
      test.ask(
        manager,
        `insert into sales (id, user_id, branch_id, sana, uyga_pul) values ($1, $2, $3, $4, $5)
         on conflict (id) do update set id = excluded.id, user_id = excluded.user_id, branch_id = excluded.branch_id, sana = excluded.sana,
           uyga_pul = excluded.uyga_pul`,
        [id, manager.id, branch, day, amount],
      )
    await upsert(100)
    await expect(upsert(900)).rejects.toMatchObject({ code: '42501', message: expect.stringContaining('row-level security') })
    expect((await balances()).cash).toBe(100)
  })

  it('is refused as a duplicate when the day already has a sale', async () => {
    await saveSale(sale)
    await expect(saveSale(sale)).rejects.toMatchObject({ code: '23505', message: expect.stringContaining('idx_sales_branch_day') })
    expect((await balances()).cash).toBe(100)
  })
})

it('leaves nothing behind when a request fails halfway', async () => {
  const before = await balances()
  await expect(
    test.database.as(manager.claims, async (tx) => {
      await tx.query(`insert into expenses (branch_id, sana, miqdor) values ($1, $2, 30)`, [branch, day])
      await tx.query(`insert into sales (user_id, branch_id, sana, uyga_pul) values ($1, $2, $3, 100)`, [manager.id, branch, day])
      throw new Error('connection lost')
    }),
  ).rejects.toThrow('connection lost')
  await expect(saveSale({ uyga_pul: 100, naxt: -1 })).rejects.toMatchObject({ code: '23514', message: expect.stringContaining('manfiy') })
  expect(await balances()).toEqual(before)
  expect(await cashRows()).toEqual([])
  expect(await test.stored('select from notifications where link like $1', [`%${branch}%`])).toEqual([])
})
