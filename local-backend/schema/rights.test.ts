import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { anonymous, openTestDatabase, type Person } from '../testDatabase.ts'

let test: Awaited<ReturnType<typeof openTestDatabase>>
let own: string
let other: string
let foreign: string
let pharmacyId: string
let people: Record<string, Person>

const day = '2026-03-10'
const refused = /^42501 .*row-level security/
const denied = /^42501 permission denied/
const noRight = '42501 Bu amal uchun ruxsat yo‘q'

beforeAll(async () => {
  test = await openTestDatabase()
  const pharmacy = await test.newPharmacy()
  pharmacyId = pharmacy.id
  own = await pharmacy.newBranch('Chilonzor')
  other = await pharmacy.newBranch('Yunusobod')
  const stranger = await test.newPharmacy()
  foreign = await stranger.newBranch('Begona')
  people = {
    direktor: pharmacy.director,
    menejer: await pharmacy.hire('menejer', own, { username: 'dilnoza' }),
    xodim: await pharmacy.hire('xodim', own),
    frozen: await pharmacy.hire('menejer', own, { employee_status: 'frozen' }),
    pending: await pharmacy.hire('xodim', own, { status: 'pending' }),
    stranger: stranger.director,
    anonymous,
  }
  for (const [director, branch] of [
    [pharmacy.director, own],
    [pharmacy.director, other],
    [stranger.director, foreign],
  ] as const) {
    await test.ask(director, `select asset_action($1, 'init', 1000, null)`, [branch])
    await test.ask(director, `insert into sales (user_id, branch_id, sana, uyga_pul) values ($1, $2, $3, 100)`, [director.id, branch, day])
    await test.ask(director, `insert into expenses (branch_id, sana, miqdor) values ($1, $2, 10)`, [branch, day])
    await test.ask(director, `insert into customer_returns (branch_id, sana, summa) values ($1, $2, 10)`, [branch, day])
  }
})
afterAll(() => test.close())

const person = (name: string) => people[name] as Person

describe('who reads what', () => {
  /** How many branches' rows each person sees; the pharmacy has two, the stranger's has one. */
  const cases: [string, Record<string, number>][] = [
    ['sales', { direktor: 2, menejer: 1, xodim: 1, frozen: 0, pending: 0, stranger: 1 }],
    ['expenses', { direktor: 2, menejer: 1, xodim: 1, frozen: 0, pending: 0, stranger: 1 }],
    ['customer_returns', { direktor: 2, menejer: 1, xodim: 1, frozen: 0, pending: 0, stranger: 1 }],
    ['cash_ledger', { direktor: 2, menejer: 1, xodim: 1, frozen: 0, pending: 0, stranger: 1 }],
    ['cash_ledger_balances', { direktor: 2, menejer: 1, xodim: 1, frozen: 0, pending: 0, stranger: 1 }],
    ['branch_assets', { direktor: 2, menejer: 1, xodim: 0, frozen: 0, pending: 0, stranger: 1 }],
    ['branch_asset_logs', { direktor: 2, menejer: 1, xodim: 0, frozen: 0, pending: 0, stranger: 1 }],
    ['branch_public_info', { direktor: 2, menejer: 1, xodim: 0, frozen: 0, pending: 0, stranger: 1 }],
  ]
  it.each(cases)('%s', async (table, expected) => {
    for (const [name, count] of Object.entries(expected)) {
      expect([name, (await test.ask(person(name), `select distinct branch_id from ${table}`)).length]).toEqual([name, count])
    }
  })

  it('people and the pharmacy: colleagues all, a person without access only himself', async () => {
    const seen = async (name: string) => [
      (await test.ask(person(name), 'select from profiles')).length,
      (await test.ask(person(name), 'select from pharmacies')).length,
      (await test.ask(person(name), 'select from branches')).length,
    ]
    expect(await seen('xodim')).toEqual([5, 1, 2])
    expect(await seen('frozen')).toEqual([1, 1, 0])
    expect(await seen('pending')).toEqual([1, 1, 0])
    expect(await seen('stranger')).toEqual([1, 1, 1])
  })
})

describe('who writes what', () => {
  const sale = (user: string, branch: string, uyga_pul = 0): [string, unknown[]] => [
    `insert into sales (user_id, branch_id, sana, uyga_pul) values ($1, $2, $3, $4)`,
    [user, branch, `2027-01-${String((serial++ % 28) + 1).padStart(2, '0')}`, uyga_pul],
  ]
  let serial = 0
  const expense = (branch: string, source = 'branch'): [string, unknown[]] => [
    `insert into expenses (branch_id, sana, miqdor, source) values ($1, $2, 5, $3)`,
    [branch, day, source],
  ]
  const profileUpdate = (column: string, value: unknown): [string, unknown[]] => [`update profiles set ${column} = $1`, [value]]
  const raw = (sql: string): [string, unknown[]] => [sql, []]
  const picture = (bucket: string, path: string): [string, unknown[]] => [
    `insert into storage.objects (bucket, path, content, content_type, size) values ($1, $2, gen_random_uuid(), 'image/png', 1)`,
    [bucket, path],
  ]

  const cases: [string, string, () => [string, unknown[]], string | RegExp][] = [
    ['direktor', 'a sale of any branch', () => sale(person('direktor').id, other), 'ok'],
    ['xodim', 'a sale of his branch', () => sale(person('xodim').id, own), 'ok'],
    ['xodim', "a sale under a colleague's name", () => sale(person('menejer').id, own), refused],
    ['menejer', 'a sale of another branch', () => sale(person('menejer').id, other), refused],
    ['direktor', "a sale of another pharmacy's branch", () => sale(person('direktor').id, foreign), /^23503/],
    ['frozen', 'a sale', () => sale(person('frozen').id, own), refused],
    ['pending', 'a sale', () => sale(person('pending').id, own), refused],
    ['anonymous', 'a sale', () => sale(randomUUID(), own), denied],
    ['xodim', 'an expense of his branch', () => expense(own), 'ok'],
    [
      'xodim',
      "an expense under a colleague's name",
      () => raw(`insert into expenses (branch_id, sana, miqdor, created_by) values ('${own}', '${day}', 5, '${person('menejer').id}')`),
      refused,
    ],
    ['xodim', "an expense from the director's money", () => expense(own, 'director'), refused],
    ['menejer', "an expense from the director's money", () => expense(own, 'director'), 'ok'],
    ['menejer', 'an expense of another branch', () => expense(other), refused],
    ['direktor', 'a ledger entry', () => raw(`insert into cash_ledger_balances (branch_id) values ('${own}')`), refused],
    ['direktor', 'a role through the table', () => profileUpdate('role', 'direktor'), denied],
    ['xodim', 'his wage', () => profileUpdate('baza_maosh', 9), denied],
    ['direktor', 'a deletion without a reason', () => raw(`update sales set is_deleted = true`), denied],
    ['menejer', 'a branch', () => raw(`insert into branches (nom) values ('Yangi')`), refused],
    ['menejer', 'a setting', () => raw(`insert into app_settings (key, value) values ('modules', '{}')`), refused],
    ['direktor', 'a setting', () => raw(`insert into app_settings (key, value) values ('modules', '{}')`), 'ok'],
    ['menejer', 'a deposit to his branch', () => raw(`select asset_action('${own}', 'deposit', 5, null)`), 'ok'],
    ['menejer', 'a deposit to another branch', () => raw(`select asset_action('${other}', 'deposit', 5, null)`), noRight],
    ['menejer', 'a new count of his reserve', () => raw(`select asset_action('${own}', 'edit', 5, null)`), noRight],
    ['direktor', "another pharmacy's reserve", () => raw(`select asset_action('${foreign}', 'deposit', 5, null)`), noRight],
    ['frozen', 'a deposit', () => raw(`select asset_action('${own}', 'deposit', 5, null)`), noRight],
    [
      'menejer',
      'a notice to a colleague',
      () => raw(`insert into notifications (user_id, title) values ('${person('xodim').id}', 'Salom')`),
      'ok',
    ],
    [
      'menejer',
      'a notice to another pharmacy',
      () => raw(`insert into notifications (user_id, title) values ('${person('stranger').id}', 'Salom')`),
      refused,
    ],
    ['xodim', 'what reaches his inbox', () => raw(`insert into notification_preferences (notify_salary) values (false)`), denied],
    [
      'xodim',
      'whether he sees amounts',
      () => raw(`insert into notification_preferences (user_id, show_amounts) values (auth.uid(), true)`),
      'ok',
    ],
    [
      'xodim',
      'an amount that is no number',
      () => raw(`insert into expenses (branch_id, sana, miqdor) values ('${own}', '${day}', 'NaN')`),
      /^23514/,
    ],
    [
      'xodim',
      'a day that has no next one',
      () => raw(`insert into expenses (branch_id, sana, miqdor) values ('${own}', 'infinity', 5)`),
      /^23514/,
    ],
    ['xodim', 'his picture', () => picture('avatars', `${person('xodim').id}/1.jpg`), 'ok'],
    ['xodim', "a colleague's picture", () => picture('avatars', `${person('menejer').id}/1.jpg`), refused],
    ['direktor', "an employee's picture", () => picture('avatars', `${person('xodim').id}/2.jpg`), 'ok'],
    ['direktor', "a picture of another pharmacy's person", () => picture('avatars', `${person('stranger').id}/1.jpg`), refused],
    ['direktor', 'the logo', () => picture('pharmacy-logos', `${pharmacyId}/logo_1.png`), 'ok'],
    ['direktor', "another pharmacy's logo", () => picture('pharmacy-logos', `${randomUUID()}/logo_1.png`), refused],
    ['menejer', 'the logo', () => picture('pharmacy-logos', `${pharmacyId}/logo_2.png`), refused],
    ['direktor', "a branch's picture", () => picture('branch-images', `${own}/cover.jpg`), 'ok'],
    ['direktor', "a picture of another pharmacy's branch", () => picture('branch-images', `${foreign}/cover.jpg`), refused],
    ['xodim', 'a taken login', () => raw(`update profiles set username = 'dilnoza' where user_id = auth.uid()`), /^23505/],
  ]
  it.each(cases)('%s: %s', async (name, _, statement, outcome) => {
    const result = await test.tryTo(person(name), ...statement())
    if (typeof outcome === 'string') expect(result).toBe(outcome)
    else expect(result).toMatch(outcome)
  })

  it('hides the rows that a person may not change', async () => {
    const changed = async (name: string, sql: string) => (await test.ask(person(name), `${sql} returning 1`)).length
    expect(await changed('menejer', 'update sales set naxt = 1')).toBe(0)
    expect(await changed('xodim', `update profiles set username = 'xodim_1'`)).toBe(1)
    expect(await changed('frozen', `update profiles set username = 'frozen_1'`)).toBe(0)
    expect(await changed('direktor', `update branches set work_start = '08:00'`)).toBe(2)
    expect(await changed('menejer', 'delete from expenses')).toBe(0)
  })
})

it('lets an anonymous caller run the six public procedures and nothing else', async () => {
  const callable = await test.stored<{ proname: string }>(
    `select proname from pg_proc where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute') order by 1`,
  )
  expect(callable.map((row) => row.proname)).toEqual([
    'get_branch_public_info',
    'get_public_pharmacy_name',
    'get_receipt_pharmacy_name',
    'list_branch_public_employees',
    'submit_customer_feedback',
    'verify_receipt',
  ])
  const readable = await test.stored(
    `select relname from pg_class where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')
     and has_table_privilege('anon', oid, 'select, insert, update, delete')`,
  )
  expect(readable).toEqual([])
})

describe('audited corrections', () => {
  const cases: [string, string, string, string, string][] = [
    ['menejer', 'sales', 'the sale', 'xato kiritilgan', noRight],
    ['direktor', 'profiles', 'the sale', 'xato kiritilgan', noRight],
    ['direktor', 'sales', 'the sale', '  xato  ', "P0001 Sabab kamida 5 belgi bo'lishi kerak"],
    ['direktor', 'sales', randomUUID(), 'xato kiritilgan', 'P0001 Yozuv topilmadi'],
    ['stranger', 'sales', 'the sale', 'xato kiritilgan', 'P0001 Yozuv topilmadi'],
    ['direktor', 'sales', 'the sale', ' xato kiritilgan ', 'ok'],
    ['direktor', 'sales', 'the sale', 'xato kiritilgan', 'P0001 Yozuv topilmadi'],
  ]
  it('are made by a director, once and with a reason', async () => {
    const [sale] = await test.stored<{ id: string }>('select id from sales where branch_id = $1 and sana = $2', [own, day])
    for (const [name, table, id, reason, outcome] of cases) {
      const result = await test.tryTo(person(name), 'select audit_soft_delete($1, $2, $3)', [
        table,
        id === 'the sale' ? sale?.id : id,
        reason,
      ])
      expect([name, table, reason, result]).toEqual([name, table, reason, outcome])
    }
    const log = await test.ask(
      person('direktor'),
      `select user_id, reason, old_data ->> 'is_deleted' as was_deleted from audit_log where action = 'SOFT_DELETE'`,
    )
    expect(log).toEqual([{ user_id: person('direktor').id, reason: 'xato kiritilgan', was_deleted: 'false' }])
  })
})

it('edits the columns that a table allows, and keeps what was there', async () => {
  const { director, newBranch, id } = await test.newPharmacy()
  const supplier = await test.insert('suppliers', { pharmacy_id: id, nom: 'Asklepiy' })
  const payment = {
    pharmacy_id: id,
    supplier_id: supplier,
    branch_id: await newBranch(),
    miqdor: 50,
    sana: day,
    tur: 'tolov',
    sabab: 'avans',
  }
  const record = await test.insert('supplier_transactions', payment)
  const edit = (changes: object) =>
    test.tryTo(director, `select audit_edit('supplier_transactions', $1, $2, 'noto''g''ri summa')`, [record, JSON.stringify(changes)])

  for (const refusedChange of [{ tur: 'qarz' }, { miqdor: 70, is_deleted: true }, {}]) expect(await edit(refusedChange)).toBe(noRight)
  expect(await edit({ miqdor: 70, sabab: null })).toBe('ok')
  expect(
    await test.stored('select miqdor, sabab, last_edited_by, last_edit_reason from supplier_transactions where id = $1', [record]),
  ).toEqual([{ miqdor: '70', sabab: null, last_edited_by: director.id, last_edit_reason: "noto'g'ri summa" }])
  expect(await test.ask(director, 'select action, details from audit_log')).toEqual([
    { action: 'EDIT_REASON', details: { old_values: { miqdor: 50, sabab: 'avans' }, new_values: { miqdor: 70, sabab: null } } },
  ])
})

it('keeps login and status of a person in line', async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const employee = await hire('xodim', await newBranch(), { username: 'eski' })
  await test.ask(employee, `update profiles set username = 'yangi' where user_id = auth.uid()`)
  expect(await test.ask(director, 'select action, old_value, new_value from security_audit_log')).toEqual([
    { action: 'email_change', old_value: 'eski', new_value: 'yangi' },
  ])
  const free = await test.ask(employee, `select is_username_available('eski') as old, is_username_available('YANGI') as new`)
  expect(free).toEqual([{ old: true, new: false }])

  const change = async (sql: string) => {
    const returned = 'returning employee_status, archived_at is not null as archived, archive_reason'
    return (await test.stored(`update profiles set ${sql} where user_id = $1 ${returned}`, [employee.id]))[0]
  }
  const archived = { employee_status: 'archived', archived: true, archive_reason: 'ketdi' }
  expect(await change(`archived_at = now(), archive_reason = 'ketdi'`)).toEqual(archived)
  expect(await change(`archived_at = null`)).toEqual({ employee_status: 'active', archived: false, archive_reason: null })
  expect(await change(`employee_status = 'archived', archive_reason = 'ketdi'`)).toEqual(archived)
  expect(await change(`employee_status = 'frozen'`)).toEqual({ employee_status: 'frozen', archived: false, archive_reason: null })
})

it('answers anybody who scans a receipt', async () => {
  const { director, newBranch, id } = await test.newPharmacy()
  const supplier = await test.insert('suppliers', { pharmacy_id: id, nom: 'Asklepiy' })
  const receipt = {
    pharmacy_id: id,
    supplier_id: supplier,
    branch_id: await newBranch(),
    receipt_html: '',
    receipt_type: 'tolov',
    amount: 50,
  }
  const record = await test.insert('receipts', { ...receipt, created_by: director.id })
  const check = async (code: string) =>
    (await test.ask(anonymous, 'select verify_receipt($1) as found, get_receipt_pharmacy_name($1) as pharmacy', [code]))[0]
  expect(await check(record)).toMatchObject({
    found: { found: true, is_deleted: false, type: 'tolov', amount: 50, supplier_name: 'Asklepiy', branch_name: 'Chilonzor' },
    pharmacy: 'Shifo',
  })
  for (const unknown of [randomUUID(), 'salom']) expect(await check(unknown)).toEqual({ found: { found: false }, pharmacy: null })
})

describe("a branch's public page", () => {
  const send = (publicId: string, more: Record<string, unknown> = {}) => {
    const { kind = 'feedback', message = 'Rahmat', employee = null, rating = 5, phone = null } = more
    return test.tryTo(anonymous, 'select submit_customer_feedback($1, $2, $3, $4, $5, null, $6, null, null, null)', [
      publicId,
      kind,
      message,
      employee,
      rating,
      phone,
    ])
  }

  it('shows the branch and takes messages by its code', async () => {
    const [info] = await test.stored<{ public_id: string }>('select public_id from branch_public_info where branch_id = $1', [own])
    const code = info?.public_id ?? ''
    const staff = await test.ask<{ lavozim: string }>(anonymous, 'select lavozim from list_branch_public_employees($1)', [code])
    expect(staff.map((row) => row.lavozim).sort()).toEqual(['menejer', 'xodim'])
    expect(await test.ask(anonymous, 'select get_public_pharmacy_name($1) as name', [code])).toEqual([{ name: 'Shifo' }])
    expect(await test.ask(anonymous, 'select get_public_pharmacy_name($1) as name', ['0'.repeat(32)])).toEqual([{ name: null }])
    expect(await test.ask(anonymous, 'select * from get_branch_public_info($1)', ['0'.repeat(32)])).toEqual([])

    expect(await send(code, { employee: person('xodim').id, phone: '+998 90 123 45 67' })).toBe('ok')
    expect(await send('0'.repeat(32))).toBe('P0001 QR kod yaroqsiz')
    for (const wrong of [
      { kind: 'spam' },
      { rating: 6 },
      { message: 'x'.repeat(2001) },
      { phone: '90' },
      { employee: person('frozen').id },
    ]) {
      expect(await send(code, wrong)).toMatch(/^P0001/)
    }
    expect(await test.ask(person('menejer'), 'select kind, status, is_read from customer_submissions')).toEqual([
      { kind: 'feedback', status: 'new', is_read: false },
    ])
  })
})

it('tells the directors and the manager what a branch took in, unless they do not want to know', async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const branch = await newBranch('Sergeli')
  const manager = await hire('menejer', branch)
  await hire('xodim', branch)
  await test.ask(director, 'select set_user_notification_prefs($1, false, true, true, true)', [manager.id])
  await test.ask(director, `insert into expenses (branch_id, sana, miqdor, turi) values ($1, $2, 30, 'Transport')`, [branch, day])
  const [sale] = await test.ask<{ id: string }>(
    director,
    `insert into sales (user_id, branch_id, sana, naxt, uyga_pul, qora_kassa) values ($1, $2, $3, 900, 100, 20) returning id`,
    [manager.id, branch, day],
  )
  // entered together with the sale
  await test.ask(manager, 'insert into customer_returns (branch_id, sana, summa, sale_id) values ($1, $2, 10, $3)', [branch, day, sale?.id])

  const inbox = await test.ask<{ link: string; data: Record<string, unknown> }>(
    director,
    'select type, title, link, data from notifications',
  )
  expect(inbox).toMatchObject([
    { type: 'daily_report', title: 'Kunlik hisobot — Sergeli', link: `/daily-report?branch=${branch}&date=${day}` },
  ])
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
  expect(await test.ask(manager, 'select from notifications')).toEqual([])
  const pushes = await test.ask(director, 'select related_id, status, recipient_extra from notification_outbox')
  expect(pushes).toEqual([{ related_id: branch, status: 'sent', recipient_extra: { sana: day, user_id: director.id } }])
})
