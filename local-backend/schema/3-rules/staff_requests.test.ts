import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch
let employee: Person

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
  employee = await test.pharmacy.hire('xodim', branch.id, { ism: 'Aziz' })
})
afterAll(() => test.close())

const messages = () => test.ask(employee, 'select title, message from notifications where user_id = auth.uid() order by created_at')

it('files what an employee asks for as a request of his branch', async () => {
  const id = randomUUID()
  await test.ask(
    employee,
    `insert into sorovlar (id, user_id, turi, sarlavha, miqdor, sana_boshlanish, sana_tugash, status)
     values ($1, auth.uid(), 'pul', 'Avans', 500, $2, $2, 'pending')`,
    [id, day],
  )
  const [request] = await test.ask(branch.manager, 'select * from requests')
  expect(request).toMatchObject({ id, branch_id: branch.id, request_type: 'money', title: 'Avans', amount: '500', status: 'pending' })
  const told = await test.stored<{ user_id: string }>(`select user_id from notifications where message like 'Aziz: Avans, 500%'`)
  expect(told.map(({ user_id }) => user_id).sort()).toEqual([test.director.id, branch.manager.id].sort())

  const next = await test.newBranch()
  await test.stored('update profiles set branch_id = $2 where user_id = $1', [employee.id, next.id])
  const seen = (manager: Person) => test.ask(manager, 'select id, branch_id from requests')
  expect([await seen(branch.manager), await seen(next.manager)]).toEqual([[], [{ id, branch_id: next.id }]])
})

it('lends under the id of a request what was approved there, and nothing else', async () => {
  const ask = (id: string) =>
    test.tryTo(
      employee,
      `insert into sorovlar (id, user_id, turi, sarlavha, miqdor, sana_boshlanish, sana_tugash, status)
       values ($1, auth.uid(), 'pul', 'Avans', 500, $2, $2, 'pending')`,
      [id, day],
    )
  const lend = (id: string, amount: number, person = employee, borrower = employee.id) =>
    test.tryTo(person, 'insert into employee_loans (id, user_id, branch_id, miqdor) values ($1, $2, $3, $4)', [
      id,
      borrower,
      branch.id,
      amount,
    ])
  const [request, loan] = [randomUUID(), randomUUID()]
  expect([await lend(loan, 1), await ask(request)]).toEqual(['ok', 'ok'])
  expect(await ask(loan)).toMatch('Bu raqam bilan qarz')
  expect(await lend(request, 500, branch.manager)).toMatch('mos emas')
  await test.ask(branch.manager, `update requests set status = 'approved', decided_by = auth.uid() where id = $1`, [request])
  expect(await lend(request, 500, branch.manager)).toMatch('23505')
  const lent = await test.stored('select miqdor::int, created_by, source from employee_loans where id = $1', [request])
  expect(lent).toEqual([{ miqdor: 500, created_by: branch.manager.id, source: 'branch' }])
})

it('keeps what somebody has decided, in his own name', async () => {
  const { manager } = branch
  const ask = `insert into sorovlar (user_id, turi, sarlavha, sana_boshlanish, sana_tugash, status) values (auth.uid(), 'pul', $2, $1, $1, 'pending')`
  await test.ask(employee, ask, [day, 'Pul '.repeat(2490)]) // a title that leaves no room for the answer
  const decide = (person: Person, status: string, decided_by: string | null) =>
    test.ask(
      person,
      `update requests set status = $1, decided_by = $2, reviewed_by_role = 'direktor' where user_id = $3 returning reviewed_by_role as role`,
      [status, decided_by, employee.id],
    )
  await expect(decide(manager, 'approved', test.director.id)).rejects.toThrow()
  expect(await decide(manager, 'rejected', manager.id)).toEqual([{ role: 'menejer' }])
  for (const person of [manager, test.director]) expect(await decide(person, 'approved', person.id)).toEqual([])
  const note = `insert into audit_log (user_id, action, table_name) values (auth.uid(), 'REQUEST_APPROVED', 'requests')`
  expect(await test.tryTo(manager, note), 'the journal has it from the server').toMatch(/^42501/)
})

it('grants the days off that somebody asked for among his requests', async () => {
  const ask = `insert into sorovlar (user_id, turi, sarlavha, sana_boshlanish, sana_tugash, status)
    values (auth.uid(), $1, 'Dam olish', '2026-03-12', '2026-03-14', 'pending')`
  for (const turi of ['tatil', 'hujjat']) await test.ask(employee, ask, [turi])
  const decide = (status: string) =>
    test.ask(branch.manager, 'update requests set status = $1, decided_by = auth.uid(), decided_at = now() where user_id = $2', [
      status,
      employee.id,
    ])
  const leave = () =>
    test.ask(employee, 'select boshlanish_sana::text as from, tugash_sana::text as to, status, decided_by from leave_requests')
  await decide('approved')
  expect(await leave()).toEqual([{ from: '2026-03-12', to: '2026-03-14', status: 'tasdiqlangan', decided_by: branch.manager.id }])
})

it('rejects leave that nobody decided for ten minutes, and leaves what was decided', async () => {
  const ask = 'insert into leave_requests (user_id, boshlanish_sana, tugash_sana) values (auth.uid(), $1, $1)'
  for (const minute of ['00', '01', '05']) await test.ask(employee, ask, [day], `${day}T12:${minute}:00+05:00`)
  const decide = `update leave_requests set status = $1 where created_at = $2 returning id`
  const first = `${day}T12:00:00+05:00`
  expect(await test.ask(test.director, decide, ['tasdiqlangan', first])).toHaveLength(1)
  expect(await test.ask(test.director, decide, ['bekor', first])).toEqual([])

  const server: Person = { id: '', claims: { role: 'service_role' } }
  await test.ask(server, 'select app.reject_late_leave()', [], `${day}T12:11:00+05:00`)
  const found = await test.ask<{ status: string }>(employee, 'select status from leave_requests order by created_at')
  expect(found.map(({ status }) => status)).toEqual(['tasdiqlangan', 'auto_rejected', 'kutilmoqda'])
  expect((await messages()).map(({ title }) => title)).toEqual(["Ta'til rad etildi ⏰", "Ta'til tasdiqlandi ✅"])
})

it('leads a contract from its draft to the signature, each side writing its own part', async () => {
  const contracts = () =>
    test.ask(
      employee,
      'select status, employee_name, submission_count as count, rejection_reason as reason from employment_contracts order by created_at',
    )
  const write = (person: Person, sql: string) =>
    test.tryTo(person, `update employment_contracts set ${sql} where employee_user_id = '${employee.id}'`)
  const draft = { status: 'draft', employee_name: 'Aziz', count: 0, reason: null }
  expect(await contracts()).toEqual([draft])

  for (const forged of [`status = 'approved'`, `pdf_url = 'x'`]) expect(await write(employee, forged)).toMatch(/^42501/)
  await write(employee, `status = 'submitted', submission_count = 1`)
  await write(employee, 'fixed_salary = 9') // what lies before the director changes no more
  expect(
    await test.stored('select status, fixed_salary::int from employment_contracts where employee_user_id = $1', [employee.id]),
  ).toEqual([{ status: 'submitted', fixed_salary: 0 }])
  await write(test.director, `status = 'rejected', rejection_reason = 'Lavozim xato', decided_by = auth.uid()`)
  await write(employee, `status = 'submitted', submission_count = 1, rejection_reason = null`)
  expect(await contracts()).toEqual([{ ...draft, status: 'submitted', count: 2 }])

  const cancel = `select cancel_contract(id, 'Maosh o''zgardi') from employment_contracts where employee_user_id = '${employee.id}' and status <> 'draft'`
  await test.ask(test.director, cancel)
  expect(await test.tryTo(test.director, cancel)).toBe("P0001 Shartnoma o'zgargan, qaytadan oching")
  expect(await contracts()).toEqual([{ ...draft, status: 'cancelled', count: 2, reason: "Maosh o'zgardi" }, draft])

  // An archived person fills in nothing. Who is back, or whose contract was deleted, gets a new one when all are sent again.
  const setStatus = (status: string) => test.stored('update profiles set employee_status = $1 where user_id = $2', [status, employee.id])
  const states = async () =>
    (await test.stored('select status from employment_contracts where employee_user_id = $1 order by created_at', [employee.id])).map(
      ({ status }) => status,
    )
  await setStatus('archived')
  expect(await states()).toEqual(['cancelled', 'archived'])
  await setStatus('active')
  await test.ask(test.director, `delete from employment_contracts where employee_user_id = '${employee.id}' and status <> 'cancelled'`)
  for (const _ of [1, 2]) await test.ask(test.director, 'select resend_contracts()')
  expect(await states()).toEqual(['cancelled', 'draft'])

  const remind = 'select send_contract_reminders() as told'
  expect(await test.tryTo(branch.manager, remind)).toMatch(/^42501/)
  const [answer] = await test.ask<{ told: number }>(test.director, remind)
  expect(answer?.told).toBeGreaterThanOrEqual(2) // he, and the manager of his branch
  expect(await messages()).toEqual([
    { title: 'Shartnoma rad etildi', message: 'Lavozim xato' },
    { title: 'Shartnoma bekor qilindi', message: "Maosh o'zgardi" },
    ...Array(3).fill({ title: 'Ish shartnomasi', message: "Iltimos, ish shartnomangizni to'ldirib yuboring." }),
  ])
})
