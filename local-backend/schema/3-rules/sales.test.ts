import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { addDays } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { REGISTER_FIELDS } from '#/sales/saleFields'
import { anonymous } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, opening, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
})
afterAll(() => test.close())

describe('what a record moves', () => {
  const cases: [string, string, Values, { cash?: string[]; reserve?: string[] }][] = [
    [
      'a sale',
      'sales',
      { naxt: 500, humo: 40, uzkard: 30, click: 20, uyga_pul: 100, ortiqcha_summa: 7, qora_kassa: 60 },
      {
        cash: ['sale_second_cash in 100 03-10', 'surplus in 7 03-10', 'qora_kassa_out out 60 03-10'],
        reserve: ['sale_expense 697 -697 03-10 Savdo (avto)'],
      },
    ],
    ...REGISTER_FIELDS.map(({ column }): (typeof cases)[number] => {
      return [`a sale with ${column} alone`, 'sales', { [column]: 500 }, { reserve: ['sale_expense 500 -500 03-10 Savdo (avto)'] }]
    }),
    [
      'a return by a customer',
      'customer_returns',
      { summa: 25, izoh: 'sana' },
      { cash: ['customer_return out 25 03-10 sana'], reserve: ['adjust 25 25 03-10 Qaytarib olingan tovar (avto)'] },
    ],
  ]
  it.each(cases)('%s', async (_, table, row, { cash = [], reserve = [] }) => {
    const author = table === 'sales' ? { user_id: test.director.id } : {}
    await branch.save(test.director, table, { ...author, sana: day, ...row })
    expect(await branch.cash()).toEqual(cash)
    expect(await branch.reserve()).toEqual(reserve)
  })
})

describe('a corrected sale', () => {
  it('is taken back and posted anew when its second cash changes, all in its own month', async () => {
    const sale = await branch.saveSale({ naxt: 500, uyga_pul: 100, ortiqcha_summa: 7, qora_kassa: 60 })
    await test.ask(test.director, 'update sales set uyga_pul = 150, naxt = 400 where id = $1', [sale], '2026-04-02T12:00:00+05:00')
    expect(await branch.cash()).toEqual(['sale_second_cash in 150 03-10', 'surplus in 7 03-10', 'qora_kassa_out out 60 03-10'])
    expect(await branch.takenBack()).toEqual(Array(6).fill(expect.stringMatching(/ 03-10$/)))
    expect(await branch.reserve()).toEqual(['sale_expense 557 -557 03-10 Savdo (avto)'])
    expect(await branch.balances()).toEqual({ cash: 97, surplus: 7, reserve: opening - 557 })

    await test.remove('sales', sale)
    expect(await branch.cash()).toEqual([])
    expect(await branch.balances()).toEqual({ cash: 0, surplus: 0, reserve: opening })
  })

  it('leaves the second cash alone when only the till changes', async () => {
    const sale = await branch.saveSale({ naxt: 500, uyga_pul: 100 })
    await test.ask(test.director, 'update sales set naxt = 400, uyga_pul = 100 where id = $1', [sale], noon)
    expect(await branch.takenBack()).toEqual([])
  })

  it('takes its money along to another branch', async () => {
    const sale = await branch.saveSale({ naxt: 500, uyga_pul: 100 })
    const other = await test.newBranch()
    await test.ask(test.director, 'update sales set branch_id = $2 where id = $1', [sale, other.id], noon)
    expect(await branch.balances()).toEqual({ cash: 0, surplus: 0, reserve: opening })
    expect(await other.balances()).toEqual({ cash: 100, surplus: 0, reserve: opening - 600 })
  })

  it('moves the reserve of the branch that it really belongs to, also when another one keeps none', async () => {
    const other = await test.newBranch()
    await test.ask(test.director, `select asset_action($1, 'delete', null, null)`, [other.id], noon)
    const sale = await other.saveSale({ naxt: 500 })
    await other.save(other.manager, 'customer_returns', { sana: day, summa: 60, sale_id: sale })
    for (const [place, reserve] of [
      [branch, opening - 440],
      [other, opening],
      [branch, opening - 440],
    ] as const) {
      await test.ask(test.director, 'update sales set branch_id = $2 where id = $1', [sale, place.id], noon)
      expect([await branch.balances(), await other.balances()]).toMatchObject([{ reserve }, { reserve: 0 }])
    }
  })
})

describe('the shift day', () => {
  it('of a closed one is the one that is open now, and no Sunday that has passed', async () => {
    for (const sana of ['2026-03-06', '2026-03-07', '2026-03-09']) await branch.saveSale({ naxt: 500 }, sana)
    const sale = await branch.saveSale({ naxt: 500 }, '2026-03-11')
    const shiftDay = async (sana: string) => {
      const sql = 'select smena_sana_preview($1, $2)::text as day'
      return (await test.ask<{ day: string }>(branch.manager, sql, [branch.id, sana], noon))[0]?.day
    }
    const expected = { '2026-03-05': '2026-03-05', '2026-03-06': '2026-03-10', '2026-03-09': '2026-03-10', '2026-03-11': '2026-03-12' }
    for (const [sent, stored] of Object.entries(expected)) expect(await shiftDay(sent)).toBe(stored)
    await test.remove('sales', sale)
    expect(await shiftDay('2026-03-11')).toBe('2026-03-11')
  })

  it('is not for staff to close before its time', async () => {
    const { manager, save } = branch
    const [{ id: supplier } = { id: '' }] = await test.stored<{ id: string }>(
      `insert into suppliers (pharmacy_id, nom) values ($1, 'Oqtosh Farm') returning id`,
      [test.pharmacy.id],
    )
    const lender = { employee_id: manager.id, created_by_employee_id: manager.id }
    const records: [string, (sana: string) => Values][] = [
      ['sales', (sana) => ({ user_id: manager.id, sana, naxt: 1 })],
      ['expenses', (sana) => ({ sana, miqdor: 1 })],
      ['customer_returns', (sana) => ({ sana, summa: 1, created_by: manager.id })],
      ['supplier_transactions', (sana) => ({ sana, miqdor: 1, supplier_id: supplier, tur: 'tolov', payment_source: 'director' })],
      ['client_debts', (debt_date) => ({ debt_date, client_name: 'Vali', amount: 1, remaining_amount: 1, ...lender })],
      ['employee_loans', (sana) => ({ created_at: `${sana}T12:00:00+05:00`, miqdor: 1, user_id: manager.id })],
    ]
    for (const [table, row] of records) {
      await expect(save(manager, table, row('2026-03-12'))).rejects.toThrow('ertangi kundan keyin')
      await save(test.director, table, row('2026-03-12'))
      if (table !== 'supplier_transactions') await save(manager, table, row('2026-03-11'))
    }
  })

  it('takes the later records of a closed day, but no return that belongs to its sale', async () => {
    const { manager } = branch
    const sale = await branch.saveSale({ naxt: 500 })
    await branch.save(manager, 'expenses', { sana: day, miqdor: 10 })
    await branch.save(manager, 'customer_returns', { sana: day, summa: 10 })
    await branch.save(manager, 'customer_returns', { sana: day, summa: 10, sale_id: sale })
    expect(await branch.cash()).toEqual(['expense out 10 03-11', 'customer_return out 10 03-11', 'customer_return out 10 03-10'])
  })
})

describe('a sale that leaves its day', () => {
  const moveTo = (sale: string, sana: string) => test.ask(test.director, 'update sales set sana = $2 where id = $1', [sale, sana], noon)

  it('gives back what it had pushed on to the next shift', async () => {
    const { id: branch_id, manager, save } = branch
    await save(manager, 'expenses', { sana: '2026-03-11', miqdor: 1 })
    const sale = await branch.saveSale({ naxt: 500 })
    await save(manager, 'expenses', { sana: day, miqdor: 10, turi: 'Ijara' })
    await save(manager, 'customer_returns', { sana: day, summa: 20 })
    const supplier_id = await test.insert('suppliers', { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' })
    await save(test.director, 'supplier_transactions', { supplier_id, sana: day, tur: 'tolov', payment_source: 'branch', miqdor: 30 })
    await save(manager, 'employee_loans', { user_id: manager.id, miqdor: 40 })
    const payout = { branch_id, employee_id: manager.id, amount: 50, payout_method: 'cash', sana: day, smena_sana: '2026-03-11' }
    await test.insert('motivation_payouts', { pharmacy_id: test.pharmacy.id, ...payout })
    const credit = { client_name: 'Vali', amount: 60, remaining_amount: 60, debt_date: day, employee_id: manager.id }
    await save(manager, 'client_debts', { ...credit, created_by_employee_id: manager.id })
    const movedDays = async () => [...(await branch.cash()), ...(await branch.reserve())].filter((row) => / 03-11/.test(row))
    expect(await movedDays()).toHaveLength(11)

    await moveTo(sale, '2026-03-09')
    expect(await movedDays()).toEqual(['expense out 1 03-11', 'expense 1 0 03-11 Xarajat (avto): Boshqa'])
    expect(await branch.balances()).toMatchObject({ cash: -211 })
  })

  it('keeps behind it what had come after it once it is entered anew', async () => {
    const sale = await branch.saveSale({ naxt: 500 })
    await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 10, turi: 'Transport' }, `${day}T21:00:00+05:00`)
    await test.remove('sales', sale)
    expect(await branch.cash()).toEqual(['expense out 10 03-10'])
    await branch.saveSale({ naxt: 50 })
    expect(await branch.cash()).toEqual(['expense out 10 03-11'])
  })

  it('is deleted although nothing was sold on the days after it either', async () => {
    const [sale = ''] = [await branch.saveSale({}, '2026-03-08'), await branch.saveSale({}, '2026-03-09'), await branch.saveSale({})]
    await test.remove('sales', sale)
    expect(await test.stored('select from sales where branch_id = $1 and not is_deleted', [branch.id])).toHaveLength(2)
  })

  it('takes the return along that was entered with it, also into its deletion', async () => {
    const sale = await branch.saveSale({ uyga_pul: 300 })
    const enterReturn = () => branch.save(branch.manager, 'customer_returns', { sana: day, summa: 60, sale_id: sale })
    await enterReturn()
    for (const sana of ['2026-03-09', '2026-03-12']) {
      await moveTo(sale, sana)
      expect(await branch.cash()).toEqual([`sale_second_cash in 300 ${sana.slice(5)}`, `customer_return out 60 ${sana.slice(5)}`])
    }
    expect(await branch.balances()).toMatchObject({ reserve: opening - 240 })
    await enterReturn() // its phone does not know yet
    expect(await branch.cash()).toContain('customer_return out 60 03-12')
    await test.remove('sales', sale)
    expect(await branch.cash()).toEqual([])
    expect(await branch.balances()).toMatchObject({ reserve: opening })
    await expect(enterReturn()).rejects.toMatchObject({ message: "Bu savdo o'chirilgan. Qaytarishni yangi savdo bilan kiriting" })
  })
})

describe('a sale sent twice', () => {
  it('counts once', async () => {
    const { id: user } = branch.manager
    const replay = `insert into sales (id, client_event_id, user_id, branch_id, sana, uyga_pul) values ($1, $1, $2, $3, $4, 100)
      on conflict (client_event_id) do nothing`
    const id = randomUUID()
    for (const _ of [1, 2]) await test.ask(branch.manager, replay, [id, user, branch.id, day])
    expect(await branch.balances()).toMatchObject({ cash: 100 })
  })

  it('is stored by a merging upsert, which changes nothing for staff when the row is there', async () => {
    const id = randomUUID()
    const upsert = (amount: number) =>
      test.ask(
        branch.manager,
        `insert into sales (id, user_id, branch_id, sana, uyga_pul) values ($1, $2, $3, $4, $5)
         on conflict (id) do update set id = excluded.id, user_id = excluded.user_id, branch_id = excluded.branch_id, sana = excluded.sana,
           uyga_pul = excluded.uyga_pul`,
        [id, branch.manager.id, branch.id, day, amount],
      )
    await upsert(100)
    await expect(upsert(900)).rejects.toMatchObject({ code: '42501', message: expect.stringContaining('row-level security') })
    expect(await branch.balances()).toMatchObject({ cash: 100 })
  })

  it('is refused as a duplicate when the day already has another', async () => {
    await branch.saveSale({ uyga_pul: 100 })
    const second = branch.saveSale({ uyga_pul: 100 })
    await expect(second).rejects.toMatchObject({ code: '23505', message: expect.stringContaining('idx_sales_branch_day') })
    expect(await branch.balances()).toMatchObject({ cash: 100 })
  })
})

it('tells the directors and the manager what a branch took in, unless they do not want to know', async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const sergeli = await newBranch('Sergeli')
  const manager = await hire('menejer', sergeli)
  await hire('xodim', sergeli)
  await test.ask(director, 'select set_user_notification_prefs($1, false, true, true, true)', [manager.id])
  await test.ask(director, `insert into expenses (branch_id, sana, miqdor, turi) values ($1, $2, 30, 'Transport')`, [sergeli, day])
  const [sale] = await test.ask<{ id: string }>(
    director,
    `insert into sales (user_id, branch_id, sana, naxt, uyga_pul, qora_kassa) values ($1, $2, $3, 900, 100, 20) returning id`,
    [manager.id, sergeli, day],
  )
  // entered together with the sale
  await test.ask(manager, 'insert into customer_returns (branch_id, sana, summa, sale_id) values ($1, $2, 10, $3)', [
    sergeli,
    day,
    sale?.id,
  ])

  const inbox = await test.ask<{ link: string; data: Values }>(director, 'select type, title, link, data from notifications')
  expect(inbox).toMatchObject([
    { type: 'daily_report', title: 'Kunlik hisobot — Sergeli', link: `/daily-report?branch=${sergeli}&date=${day}` },
  ])
  expect(Object.keys(inbox[0]?.data.turlar ?? {}).sort()).toEqual(REGISTER_FIELDS.map(({ column }) => column).sort())
  expect(inbox[0]?.data).toMatchObject({
    branch_name: 'Sergeli',
    sana: day,
    turlar: { naxt: 900, humo: 0, uzkard: 0, click: 0 },
    jami_savdo: 1000,
    xarajatlar: [{ sabab: 'Transport', miqdor: 30 }],
    jami_xarajat: 30,
    qora_kassa: 20,
    jami_chiqim: 60,
    uyga_topshirishga: 40,
  })
  // what the director corrects he reads no longer, neither amount nor day
  const remove = `select audit_soft_delete('customer_returns', id::text, 'xato kiritilgan') from customer_returns where sale_id = $1`
  await test.ask(director, remove, [sale?.id])
  expect(await test.ask(director, 'select data from notifications')).toMatchObject([{ data: { jami_chiqim: 50, uyga_topshirishga: 50 } }])
  await test.ask(director, `update sales set naxt = 400, sana = sana + 1 where id = $1`, [sale?.id])
  const [corrected] = await test.ask(director, 'select message, link, data from notifications')
  expect(corrected).toMatchObject({ message: expect.stringMatching(/ — 500 so'm$/), data: { jami_savdo: 500 } })
  expect(corrected?.link).not.toContain(day)
  await test.ask(director, `select audit_soft_delete('sales', $1, 'xato kiritilgan')`, [sale?.id])
  expect(await test.ask(director, 'select message from notifications')).toEqual([{ message: "11.03.2026 — savdo o'chirildi" }])

  expect(await test.ask(manager, `select from notifications where type = 'daily_report'`)).toEqual([])
  const pushes = await test.ask(director, 'select related_id, status, recipient_extra from notification_outbox')
  expect(pushes).toEqual([{ related_id: sergeli, status: 'sent', recipient_extra: { sana: day, user_id: director.id } }])
})

it('sends a director who has switched the report off no push of it, until he asks for one', async () => {
  const { director, newBranch } = await test.newPharmacy()
  const sergeli = await newBranch('Sergeli')
  const pushes = () => test.ask(director, 'select from notification_outbox')
  await test.ask(director, 'select set_user_notification_prefs($1, false, true, true, true)', [director.id])
  await test.ask(director, 'insert into sales (user_id, branch_id, sana, naxt) values ($1, $2, $3, 900)', [director.id, sergeli, day])
  expect(await pushes()).toHaveLength(0)
  const asking = { ...director, claims: { role: 'service_role', sub: director.id } } as const
  await test.ask(asking, 'select send_daily_report($1, $2)', [sergeli, day])
  expect(await pushes()).toHaveLength(1)
})

it('takes what somebody has entered where he covered for a day, after he is back in his own branch', async () => {
  const home = await test.newBranch()
  const person = await test.pharmacy.hire('xodim', home.id)
  for (const place of [branch, home]) await test.stored('update profiles set branch_id = $2 where user_id = $1', [person.id, place.id])
  const today = tashkentDate(Date.now())
  const on = (days: number) => `${addDays(today, days)}T12:00:00+05:00`

  const enter = async (table: string, row: Values, now = on(1)) => {
    const failure = await branch.save(person, table, row, now).catch((error) => error)
    return failure.code ?? 'ok'
  }
  const sell = (sana: string, now?: string) => enter('sales', { user_id: person.id, sana, naxt: 500 }, now)
  const refused = [await sell(addDays(today, -1)), await sell(addDays(today, 1)), await sell(today, on(40))]
  expect(refused, 'other days, and too late').toEqual(['42501', '42501', '42501'])
  expect(await sell(today)).toBe('ok')
  // The sale has closed the shift: both are booked on the next one.
  const spent = { sana: today, created_by: person.id }
  expect(await enter('expenses', { ...spent, miqdor: 20, turi: 'Transport', source: 'branch' })).toBe('ok')
  expect(await enter('customer_returns', { ...spent, summa: 10 })).toBe('ok')

  await branch.save(branch.manager, 'expenses', { sana: today, miqdor: 5, turi: 'Transport' }, on(0))
  const all = 'select id from sales union all select id from expenses union all select id from customer_returns'
  expect(await test.ask(person, all, [], on(1)), 'his own alone').toHaveLength(3)
})

it('answers anybody who scans a receipt', async () => {
  const own = { pharmacy_id: test.pharmacy.id }
  const supplier = await test.insert('suppliers', { ...own, nom: 'Asklepiy' })
  const receipt = { ...own, supplier_id: supplier, branch_id: branch.id, receipt_html: '', receipt_type: 'tolov', amount: 50 }
  const record = await test.insert('receipts', { ...receipt, created_by: test.director.id })
  const check = async (code: string) =>
    (await test.ask(anonymous, 'select verify_receipt($1) as found, get_receipt_pharmacy_name($1) as pharmacy', [code]))[0]
  // The first call comes before the database has planned the query, the others use its plan.
  for (const unknown of ['salom', randomUUID()]) expect(await check(unknown)).toEqual({ found: { found: false }, pharmacy: null })
  expect(await check(record)).toMatchObject({
    found: { found: true, is_deleted: false, type: 'tolov', amount: 50, supplier_name: 'Asklepiy', branch_name: 'Chilonzor' },
    pharmacy: 'Shifo',
  })
})
