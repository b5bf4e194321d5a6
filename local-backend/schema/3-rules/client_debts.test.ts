import { randomUUID } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { clientKeyOf } from '#/client_debts/clientDebts'
import { transliterateForSearch } from '#/core/textSearch'
import remindClients from '../../functions/notification-debt-reminders.ts'
import type { Backend } from '../../gateway/functions.ts'
import { schemaFolder } from '../../schema.ts'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch
let employee: Person
const phone = '+998 90 123 45 67'
const ali = 'p:998901234567'

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  await test.stored('truncate client_debts cascade') // a phone is looked for in all branches
  branch = await test.newBranch()
  employee = await test.pharmacy.hire('xodim', branch.id)
})
afterAll(() => test.close())

const lend = (amount: number, more: Values = {}, person = employee, now = noon) =>
  branch.save(
    person,
    'client_debts',
    {
      client_name: 'Ali',
      phone,
      amount,
      remaining_amount: 7,
      debt_date: day,
      due_date: '2026-03-17',
      employee_id: person.id,
      created_by_employee_id: person.id,
      ...more,
    },
    now,
  )
async function call<Answer>(person: Person, procedure: string, ...args: unknown[]): Promise<Answer> {
  const [row] = await test.ask<{ answer: Answer }>(person, `select ${procedure}(${args.map((_, i) => `$${i + 1}`)}) as answer`, args, noon)
  return row?.answer as Answer
}
const pay = (amount: number, method = 'naxt', person = employee, id: string | null = null) =>
  call<{ fully_closed: boolean }>(person, 'apply_client_payment', branch.id, ali, amount, method, null, id)
const debts = () =>
  test.stored<{ row: string }>(
    `select concat_ws(' ', client_name, paid_amount, remaining_amount, status) as row from client_debts where branch_id = $1
     order by debt_date, created_at, amount`,
    [branch.id],
  )
const messages = async () =>
  (
    await test.stored<{ row: string }>(
      `select concat_ws(' ', template_key, variables ->> 'payment_amount', variables ->> 'remaining_amount') as row from notification_outbox
       where related_id in (select id from client_debts where branch_id = $1) order by created_at, id`,
      [branch.id],
    )
  )
    .map(({ row }) => row)
    .sort()
const rows = (...texts: string[]) => texts.map((row) => ({ row }))

it.each([
  ['Ali', '+998 90 123 45 67', ali],
  ['Vali', '90 123-45-67', ali],
  ['Ali', '+7 999 123 45 67', 'p:998991234567'],
  [' Ali  VALIYEV\u00a0', '90 123 45', 'n:ali  valiyev'],
  ['ЎКТАМ Ғофуров', null, 'n:ўктам ғофуров'],
  ["`G‘ayrat Yo'ldoshʼ", null, 'n:gayrat yoldosh'],
])('knows "%s" with the phone "%s" as %s, as the device does', async (name, phone, key) => {
  const [row] = await test.stored<{ key: string }>('select client_key($1, $2) as key', [name, phone])
  expect([row?.key, clientKeyOf(name, phone)]).toEqual([key, key])
})

it('takes a new debt out of the till, tells the client, and leaves an old one alone', async () => {
  await lend(150_000, { notes: 'insulin' })
  await lend(50_000, { source_type: 'imported' })
  expect(await branch.cash()).toEqual(['client_debt_issued out 150000 03-10 insulin'])
  expect(await debts()).toEqual(rows('Ali 0 50000 active', 'Ali 0 150000 active'))
  expect(await messages()).toEqual(['client_debt_created 150 000'])
})

it('spreads a repayment over the debts from the oldest on, and tells the client once', async () => {
  const newer = await lend(200)
  await lend(100, { debt_date: '2026-03-01' })
  for (const amount of [0, -5, 301, 'NaN']) await expect(pay(amount as number)).rejects.toThrow("To'lov summasi qoldiqdan oshib ketdi")

  expect(await pay(150, 'karta')).toEqual({ fully_closed: false })
  expect(await debts()).toEqual(rows('Ali 100 0 closed', 'Ali 50 150 active'))
  expect(await branch.balances()).toMatchObject({ cash: -300 })
  const id = randomUUID()
  // Sent again it is the same payment, whatever has become of the amount.
  for (const amount of [150, 150, 20]) expect(await pay(amount, 'naxt', employee, id)).toEqual({ fully_closed: true })
  expect(await branch.balances()).toMatchObject({ cash: -150 })
  expect((await messages()).slice(2)).toEqual(['client_debt_paid_full 150 0', 'client_debt_payment_received 150 150'])

  const [cash] = await test.stored<{ id: string }>(`select id from client_debt_payments where debt_id = $1 and payment_method = 'naxt'`, [
    newer,
  ])
  await expect(call(branch.manager, 'delete_client_debt_payment', cash?.id)).rejects.toThrow('PERMISSION_DENIED')
  await call(test.director, 'delete_client_debt_payment', cash?.id)
  expect(await debts()).toEqual(rows('Ali 100 0 closed', 'Ali 50 150 active'))
  expect(await branch.balances()).toMatchObject({ cash: -300 })
  expect(await test.stored('select event_type, payload from client_debt_events where debt_id = $1', [newer])).toEqual([
    { event_type: 'payment_deleted', payload: { amount: 150 } },
  ])
  await expect(call(test.director, 'delete_client_debt_payment', cash?.id)).rejects.toThrow('Yozuv topilmadi')
})

it('changes the statuses with the day', async () => {
  await lend(1, { due_date: '2026-03-09' })
  await lend(2, { due_date: day })
  await lend(3, { due_date: '2026-03-11' })
  expect(await debts()).toEqual(rows('Ali 0 1 overdue', 'Ali 0 2 due_today', 'Ali 0 3 active'))
  const service = { id: '', claims: { role: 'service_role' } } as const
  await test.ask(service, 'select app.keep_debt_statuses()', [], '2026-03-10T19:00:00Z')
  expect(await debts()).toEqual(rows('Ali 0 1 overdue', 'Ali 0 2 overdue', 'Ali 0 3 due_today'))
})

describe('find_client', () => {
  type Match = { own: boolean; client_name: string; remaining: number; is_blocked: boolean; worst: number | null; key: string }
  const find = async (person: Person, phone: string | null, name: string | null) =>
    (await call<{ matches: Match[] }>(person, 'find_client', phone, name)).matches

  it('finds a phone in all branches and a name among the debts that one may read, the client without a phone first', async () => {
    const other = await test.newBranch()
    const stranger = { branch_id: other.id, client_name: 'Vali katta', phone: '90 123-45-67' }
    await lend(100, { client_name: 'Aa Vali' })
    await lend(40, { due_date: '2026-03-01' }, employee, `${day}T13:00:00+05:00`)
    await lend(30, { client_name: ' VALI ', phone: null })
    await lend(500, stranger, other.manager)
    await call(test.director, 'apply_client_payment', other.id, ali, 500, 'bank', null)

    const byPhone = await find(employee, '998901234567', null)
    expect(byPhone).toMatchObject([
      { own: true, client_name: 'Ali', cnt: 2, remaining: 140, worst: 4, limit_amount: 5_000_000, is_blocked: false },
      { own: false, client_name: 'Vali katta', remaining: 0, worst: null },
    ])
    expect((await find(employee, null, 'vali')).map(({ client_name }) => client_name)).toEqual([' VALI ', 'Ali'])
    expect(await find(test.director, null, 'vali katta')).toHaveLength(1)
    expect([await find(employee, '90 123', null), await find(employee, null, ' ')]).toEqual([[], []])
  })
})

it.each(["Yo'ldosh  XAMIDOV", 'Yoldosh Xamidov ', 'ЙЎЛДОШ Ҳамидов', 'Ёқуб Цой', 'Щербакова Юлия', 'José №5'])(
  'searches for "%s" as the device does',
  async (name) => {
    expect(await test.stored('select app.search_text($1) as text', [name])).toEqual([{ text: transliterateForSearch(name) }])
  },
)

it('takes a name for the same with any apostrophe and without, also in the keys of older applications', async () => {
  const old = 'n:yo‘ldosh'
  const stop = (is_blocked: boolean) =>
    test.ask(test.director, 'insert into client_credit_limits (branch_id, client_key, is_blocked) values ($1, $2, $3)', [
      branch.id,
      old,
      is_blocked,
    ])
  const find = () => call(employee, 'find_client', null, 'yoldosh')
  await lend(100, { client_name: 'Yo‘ldosh', phone: null })
  await lend(50, { client_name: "Yo'ldosh", phone: null })
  await stop(true)
  expect(await find()).toMatchObject({ matches: [{ cnt: 2, remaining: 150, is_blocked: true }] })
  const { matches } = (await call(employee, 'find_client', null, 'Yo‘ldosh')) as { matches: { key: string; is_blocked: boolean }[] }
  expect(matches.find(({ key }) => key === old)?.is_blocked, 'an older application gives him no credit').toBe(true)
  await stop(false)
  expect(await find()).toMatchObject({ matches: [{ is_blocked: false }] })
  expect(await call(employee, 'apply_client_payment', branch.id, old, 150, 'naxt', null)).toEqual({ fully_closed: true })
  await call(test.director, 'delete_client_customer', branch.id, old, 'xato')
  expect(await test.stored('select client_name from client_debts'), 'it shows them as two').toEqual([{ client_name: "Yo'ldosh" }])
})

it('joins the limits of one client that were stored under several spellings', async () => {
  const change = readFileSync(join(schemaFolder, 'changes/013-clients-without-signs.sql'), 'utf8')
  const limit = (key: string, isBlocked: boolean) =>
    `('${branch.id}', (select pharmacy_id from branches where id = '${branch.id}'), '${key}', ${isBlocked})`
  const old = [limit('n:o‘g‘il', true), limit('n:ogil', false), limit('n:oʻgʻil', false), limit('n:ali', false)]
  await test.database.owner.exec(`set session_replication_role = replica;
    insert into client_credit_limits (branch_id, pharmacy_id, client_key, is_blocked) values ${old.join(', ')};
    set session_replication_role = default; ${change}`)
  expect(await test.stored('select client_key, is_blocked from client_credit_limits where branch_id = $1 order by 1', [branch.id])).toEqual(
    [
      { client_key: 'n:ali', is_blocked: false },
      { client_key: 'n:ogil', is_blocked: true },
    ],
  )
})

describe('the director', () => {
  const correct = (name: string, newPhone: string, merge = false, person = test.director) =>
    call(person, 'update_client_info', branch.id, ali, name, newPhone, '', merge)
  const limits = () =>
    test.stored('select client_key, client_name, limit_amount::int, is_blocked from client_credit_limits where branch_id = $1', [branch.id])
  const block = (client_key: string, limit_amount: number) =>
    test.ask(
      test.director,
      'insert into client_credit_limits (branch_id, client_key, client_name, limit_amount, is_blocked) values ($1, $2, $3, $4, $5)',
      [branch.id, client_key, 'x', limit_amount, client_key === ali],
    )

  it('corrects a client, and merges two only when asked', async () => {
    await lend(100)
    await lend(50, { client_name: 'Vali', phone: null })
    await block(ali, 9)
    await correct('Ali aka', '+998 91 000 00 01')
    expect(await limits()).toEqual([{ client_key: 'p:998910000001', client_name: 'Ali aka', limit_amount: 9, is_blocked: true }])
    await expect(correct('Ali', phone)).rejects.toThrow('Mijoz topilmadi')
    const seen = { name: 'Ali', address: '' } // before he was renamed
    const later = (name: string) =>
      call(test.director, 'update_client_info', branch.id, 'p:998910000001', name, '+998 91 000 00 01', 'Chilonzor', false, seen)
    await later('Ali')
    await expect(later('Alisher')).rejects.toThrow("Yozuv hozirgina o'zgartirilgan")
    await later('Ali aka') // as he is called by now
    expect(
      await test.stored('select client_name, address from client_debts where branch_id = $1 and phone is not null', [branch.id]),
    ).toEqual([{ client_name: 'Ali aka', address: 'Chilonzor' }])
    await call(test.director, 'update_client_info', branch.id, 'p:998910000001', 'Ali', phone, '', false)

    await block('n:vali', 70)
    await expect(correct(' vali ', '+998')).rejects.toThrow('MERGE_NEEDED:Vali')
    await expect(correct('Ali', phone, true, branch.manager)).rejects.toThrow('ruxsat')
    expect(await debts()).toEqual(rows('Vali 0 50 active', 'Ali 0 100 active'))
    await correct(' vali ', '+998', true)
    expect(await debts()).toEqual(rows('vali 0 50 active', 'vali 0 100 active'))
    expect(await limits()).toEqual([{ client_key: 'n:vali', client_name: 'x', limit_amount: 70, is_blocked: true }])
  })

  it('deletes a debt or a client with all that hangs on them, and names the files', async () => {
    const first = await lend(100, { photo_url: 'a/1.jpg', voice_url: 'a/1.m4a', debt_date: '2026-03-01' })
    await lend(50, { photo_url: 'a/2.jpg' })
    await pay(120)
    await expect(call(employee, 'delete_client_debt', first)).rejects.toThrow('PERMISSION_DENIED')
    expect(await call(test.director, 'delete_client_debt', first)).toEqual({ files: ['a/1.jpg', 'a/1.m4a'] })
    const paid = ['client_debt_payment in 20 03-10', 'client_debt_payment in 30 03-10'] // the other 70 paid nothing that is left
    expect(await branch.cash()).toEqual(['client_debt_issued out 50 03-10', ...paid])

    await expect(call(branch.manager, 'delete_client_customer', branch.id, ali, null)).rejects.toThrow('ruxsat')
    expect(await call(test.director, 'delete_client_customer', branch.id, ali, 'xato')).toEqual({ files: ['a/2.jpg'] })
    expect([await debts(), await branch.cash(), await messages()]).toEqual([[], [], []])
    expect(await branch.balances()).toMatchObject({ cash: 0 })
    expect(await test.stored(`select reason, old_data ->> 'client_name' as client from audit_log where record_id = $1`, [ali])).toEqual([
      { reason: 'xato', client: 'Ali' },
    ])
  })
})

it('lets what a client paid for a debt entered twice pay his others, and takes it once', async () => {
  const twice = await lend(200, { debt_date: '2026-03-01' })
  await lend(200, { debt_date: '2026-03-02' })
  await lend(300)
  const id = randomUUID()
  await pay(450, 'naxt', employee, id)
  await call(test.director, 'delete_client_debt', twice)
  expect(await debts()).toEqual(rows('Ali 200 0 closed', 'Ali 250 50 active'))
  expect(await branch.balances()).toMatchObject({ cash: -50 })
  await pay(450, 'naxt', employee, id)
  expect(await branch.balances()).toMatchObject({ cash: -50 })
})

it('lets staff lend and take money in their own branch and name alone', async () => {
  const other = await test.newBranch()
  await lend(100)
  await expect(lend(1, { branch_id: other.id })).rejects.toMatchObject({ code: '42501' })
  await expect(lend(1, { employee_id: branch.manager.id })).rejects.toMatchObject({ code: '42501' })
  await expect(pay(1, 'naxt', other.manager)).rejects.toThrow('Bu amal uchun ruxsat yo‘q')
  await lend(1, { branch_id: other.id }, test.director)
  await pay(1, 'naxt', branch.manager)
})

it('shows the photo of a debt to those who may read the debt', async () => {
  const other = await test.newBranch()
  const path = `${employee.id}/${randomUUID()}.jpg`
  expect(await test.storeFile(branch.manager, 'debt-attachments', path)).toContain('42501')
  expect(await test.storeFile(employee, 'debt-attachments', path)).toBe('ok')
  await lend(100, { photo_url: path })
  const seenBy = (person: Person) => test.ask(person, 'select path from storage.objects where path = $1', [path])
  expect([await seenBy(branch.manager), await seenBy(test.director), await seenBy(other.manager)]).toEqual([[{ path }], [{ path }], []])
  const remove = (person: Person) => test.ask(person, 'delete from storage.objects where path = $1 returning path', [path])
  expect([await remove(branch.manager), await remove(test.director)]).toEqual([[], [{ path }]])
})

it('reminds each client of each day once, for the director alone', async () => {
  const days = { '2026-03-11': 'before', '2026-03-10': 'due', '2026-03-07': '3', '2026-03-03': '7', '2026-02-23': '15', '2026-03-09': '' }
  for (const due_date of Object.keys(days)) await lend(10, { due_date })
  await lend(10, { due_date: day, phone: '90 123' })
  const remind = async (person: Person) => {
    // The function has no clock of its own.
    const database = {
      as: (claims: Person['claims'], work: (tx: object) => unknown) =>
        test.database.as(claims, async (tx) => {
          await tx.query(`select set_config('app.now', $1, true)`, [noon])
          return work(tx)
        }),
    }
    return remindClients({ body: {}, claims: person.claims, headers: new Headers() }, { database } as unknown as Backend)
  }
  expect(await remind(branch.manager)).toMatchObject({ status: 403 })
  expect(await remind(test.director)).toEqual({ body: { summary: { before: 1, due: 1, overdue_3: 1, overdue_7: 1, overdue_15: 1 } } })
  expect(await remind(test.director)).toEqual({ body: { summary: { before: 0, due: 0, overdue_3: 0, overdue_7: 0, overdue_15: 0 } } })
})

describe("credit that stands in the evening's sale, and is deleted after its money was handed over", () => {
  let minute = 10
  const evening = () => `${day}T20:${minute++}:00+05:00`
  const handOver = ({ id, manager }: LedgerBranch, sana = day) =>
    call(manager, 'inkassatsiya_topshir', id, 'uyga_pul', [sana], 'data:image/png;base64,AA', null)
  const remove = (debt: string) => test.ask(test.director, 'select delete_client_debt($1)', [debt], evening())
  async function askedOf({ id }: LedgerBranch) {
    const sql = 'select nasiya::float8 from ochiq_smena($1)'
    return (await test.ask<{ nasiya: number }>(test.director, sql, [id], '2026-03-11T12:00:00+05:00'))[0]?.nasiya
  }

  it.each<[string, sold: number, asked: number, correct: (mistake: string) => Promise<unknown>]>([
    ['its sum was too large', 250, 0, (mistake) => remove(mistake).then(() => lend(250, {}, test.director, evening()))],
    ['its sum was too small', 450, 0, (mistake) => remove(mistake).then(() => lend(450, {}, test.director, evening()))],
    [
      'another client took it',
      350,
      0,
      (mistake) => remove(mistake).then(() => lend(350, { phone: '935556677' }, test.director, evening())),
    ],
    [
      'somebody has handed over in between',
      250,
      0,
      async (mistake) => {
        await remove(mistake)
        await handOver(branch)
        await lend(250, {}, test.director, evening())
      },
    ],
    ['nobody took it', 0, 0, remove],
    ['nobody took it, but today he buys on credit', 0, 250, (mistake) => remove(mistake).then(() => lend(250, {}, employee, evening()))],
    ['an employee had entered the right one', 0, 250, (mistake) => lend(250, {}, employee, evening()).then(() => remove(mistake))],
  ])('is asked of one sale only: %s', async (_, sold, asked, correct) => {
    const mistake = await lend(350)
    const sale = await branch.saveSale({ uyga_pul: 1350 })
    await handOver(branch)
    await correct(mistake)
    await test.ask(test.director, `select audit_soft_delete('sales', $1, 'xato kiritilgan')`, [sale], evening())
    await branch.save(branch.manager, 'sales', { user_id: branch.manager.id, sana: day, uyga_pul: 1000 + sold }, evening())
    expect([await askedOf(branch), await branch.balances()]).toMatchObject([asked, { cash: 0 - asked }])
  })

  it('is asked of the next sale of the branch for which the director enters it anew', async () => {
    const other = await test.newBranch()
    const mistake = await lend(350, {}, test.director)
    await other.saveSale({ uyga_pul: 1000 })
    await handOver(other)
    await remove(mistake)
    await lend(350, { branch_id: other.id }, test.director, evening())
    expect([await askedOf(other), await other.balances()]).toMatchObject([350, { cash: -350 }])
  })

  it('was no money that a hand-over before that sale could have lacked', async () => {
    await branch.saveSale({ uyga_pul: 1000 }, '2026-03-09')
    const mistake = await lend(350)
    await handOver(branch, '2026-03-09')
    await remove(mistake)
    await lend(450, {}, test.director, evening())
    expect(await test.stored('select amount::int from cash_collections where branch_id = $1', [branch.id])).toEqual([{ amount: 650 }])
  })
})
