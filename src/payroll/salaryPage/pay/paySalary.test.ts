import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { addDays } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { type Application, startApplication } from '../../../../tests/application'
import { buildSalaryBoard } from '../../salaryBoard'

let app: Application
/** Says of a request whether the backend fails at it. */
let fails = (_method: string, _url: string) => false
let code = 'XX000'

beforeAll(async () => {
  const send = fetch
  vi.stubGlobal('fetch', async (...[target, options]: Parameters<typeof fetch>) => {
    if (!fails(options?.method ?? 'GET', String(target))) return send(target, options)
    return Response.json({ code, message: 'Internal error' }, { status: 500 })
  })
  app = await startApplication()
})
afterAll(() => app.close())

test('a payment that was left half done is finished as far as it still can be', async () => {
  const { director, employee, branches } = app.pharmacy
  const { client } = director
  const own = { user_id: employee.id, branch_id: branches[0] }
  const { data: loan } = await client
    .from('employee_loans')
    .insert({ ...own, miqdor: 100_000 })
    .select('id')
    .single()
    .throwOnError()

  const { readSalaryBoard } = await import('../boardQuery')
  const { paySalary } = await import('./paySalary')
  const row = buildSalaryBoard(await readSalaryBoard(null)).find(({ emp }) => emp.user_id === employee.id)
  const [cycle] = row?.cycles ?? []
  if (!row || !cycle) throw new Error('no cycle')
  const entry = { amount: 700_000, deduction: 100_000, days: null, day: null, source: branches[0] ?? '' }
  const id = crypto.randomUUID()
  const pay = (isRepeated = true) => paySalary(entry, { emp: row.emp, cycle, payerId: director.id }, { id, isRepeated })
  const read = async () => (await client.from('salary_payments').select('is_deleted, expenses(miqdor)').throwOnError()).data

  fails = (method, url) => method === 'POST' && url.includes('/expenses')
  expect(await pay(false)).toMatchObject({ stored: 'part' })
  fails = (_method, url) => url.includes('/salary_payments')
  expect(await pay()).toMatchObject({ stored: 'part' })
  fails = () => false
  expect(await read()).toEqual([{ is_deleted: false, expenses: null }])

  // Meanwhile he has paid his debt back by himself.
  await client
    .from('employee_debt_payments')
    .insert({ ...own, loan_id: loan.id, amount: 100_000 })
    .throwOnError()
  expect(await pay()).toEqual({ ok: false, error: "Maksimal 0 so'm", stored: 'wages' })
  expect(await read()).toEqual([{ is_deleted: false, expenses: { miqdor: 700_000 } }])

  await client.rpc('audit_soft_delete_salary', { _payment_id: id, _reason: 'xato kiritildi' }).throwOnError()
  expect(await pay()).toMatchObject({ stored: 'nothing', error: expect.stringContaining("o'chirilgan") })
  expect(await read()).toHaveLength(1)
})

type Scene = { id: string; pay: (id: string) => Promise<unknown>; correct: (procedure: string, args?: object) => Promise<unknown> }

const yesterday = addDays(tashkentDate(Date.now()), -1)
test.each<[string, { meanwhile?: (scene: Scene) => Promise<unknown>; fails?: string; leaves: unknown; notices: number }]>([
  ['is finished', { leaves: { is_deleted: false, expenses: { miqdor: 3_000_000 } }, notices: 0 }],
  ['is not made up for when nothing had arrived', { fails: '/salary_payments', leaves: null, notices: 0 }],
  [
    'is finished as the director has corrected it',
    {
      meanwhile: ({ correct }) =>
        correct('audit_edit_salary', { _changes: { jami_maosh: 500_000, paid_amount: 500_000, payment_date: yesterday } }),
      leaves: { is_deleted: false, expenses: { miqdor: 500_000, sana: yesterday } },
      notices: 0,
    },
  ],
  [
    'stays deleted',
    { meanwhile: ({ correct }) => correct('audit_soft_delete_salary'), leaves: { is_deleted: true, expenses: null }, notices: 0 },
  ],
  [
    'does not leave the till when the cycle was paid again',
    { meanwhile: ({ pay }) => pay(crypto.randomUUID()), leaves: { is_deleted: false, expenses: null }, notices: 1 },
  ],
  [
    'is handed to the directors, once, when the backend refuses its expense for good',
    {
      meanwhile: async () => {
        code = 'P0001'
        fails = (method, url) => method === 'POST' && url.includes('/expenses')
      },
      leaves: { is_deleted: false, expenses: null },
      notices: 1,
    },
  ],
  [
    'is handed to the directors when its payer has lost the branch, and cannot see it any more',
    {
      meanwhile: () => {
        const { director, branches } = app.pharmacy
        const move = "update profiles set role = 'menejer', branch_id = $2 where user_id = $1"
        return app.backend.database.owner.query(move, [director.id, branches[1]])
      },
      leaves: null,
      notices: 1,
    },
  ],
])('a payment that was left for good %s', async (_, { meanwhile, fails: failing = '/expenses', leaves, notices }) => {
  const { director, employee, branches } = app.pharmacy
  const { client } = director
  localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id: director.id } }))
  await app.backend.database.owner.query('update profiles set baza_maosh = 3000000 where user_id = $1', [employee.id])
  const { readSalaryBoard } = await import('../boardQuery')
  const { finishSalaries, paySalary } = await import('./paySalary')
  const entry = { amount: 3_000_000, deduction: 0, days: null, day: null, source: branches[0] }
  const pay = async (id: string) => {
    const row = buildSalaryBoard(await readSalaryBoard(null)).find(({ emp }) => emp.user_id === employee.id)
    const [cycle] = row?.cycles ?? []
    if (!row || !cycle) throw new Error('no cycle')
    return paySalary(entry, { emp: row.emp, cycle, payerId: director.id }, { id, isRepeated: false })
  }
  const id = crypto.randomUUID()

  fails = (method, url) => method === 'POST' && url.includes(failing)
  await pay(id)
  fails = () => false
  const correct = async (procedure: string, args = {}) =>
    client.rpc(procedure, { _payment_id: id, _reason: 'xato kiritildi', ...args }).throwOnError()
  await meanwhile?.({ id, pay, correct })
  const countNotices = async () => (await app.backend.database.owner.query('select from notifications')).rows.length
  const before = await countNotices()
  await finishSalaries()
  await finishSalaries()
  const { data } = await client
    .from('salary_payments')
    .select('is_deleted, expenses(miqdor, sana)')
    .eq('id', id)
    .maybeSingle()
    .throwOnError()
  if (leaves) expect(data).toMatchObject(leaves)
  else expect(data).toBeNull()
  expect((await countNotices()) - before).toBe(notices)
})
