import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../tests/application'
import { keepSale } from '../../tests/keepSale'
import { buildSalaryBoard } from './salaryBoard'

let app: Application

beforeAll(async () => {
  app = await startApplication()
})
afterAll(() => app.close())

type Payment = { day: string; source: string; id: string }

async function lend({ day, source, id }: Payment) {
  const { giveLoan } = await import('./loans/giveLoan')
  const { director, employee } = app.pharmacy
  const lender = { id: director.id, role: 'direktor', branchId: null }
  const borrower = { user_id: employee.id, ism: 'Vali', branch_id: source }
  const entry = { userId: employee.id, amount: 5, reason: '', day, source }
  return giveLoan(entry, { employee: borrower, openLoans: [], lender }, { id, isRepeated: false })
}

async function giveBonus({ day, source, id }: Payment) {
  const bonuses = await import('./bonuses/giveBonus')
  const { director, employee } = app.pharmacy
  const entry = { userId: employee.id, amount: 5, note: '', day, source }
  return bonuses.giveBonus(entry, { user_id: employee.id, ism: 'Vali', branch_id: source }, director.id, { id, isRepeated: false })
}

async function payWages({ day, source, id }: Payment) {
  const { readSalaryBoard } = await import('./salaryPage/boardQuery')
  const { paySalary } = await import('./salaryPage/pay/paySalary')
  const { director, employee } = app.pharmacy
  const row = buildSalaryBoard(await readSalaryBoard(null)).find(({ emp }) => emp.user_id === employee.id)
  const [cycle] = row?.cycles ?? []
  if (!row || !cycle) throw new Error('no cycle')
  const entry = { amount: 5, deduction: 0, days: null, day, source }
  return paySalary(entry, { emp: row.emp, cycle, payerId: director.id }, { id, isRepeated: false })
}

test.each([
  ['a loan', lend, '2026-09-10', 'select smena_sana::text as day from employee_loans where id = $1', '2026-09-11'],
  ['a bonus', giveBonus, '2026-09-15', 'select sana::text as day from expenses where client_event_id = $1', '2026-09-16'],
  ['wages', payWages, '2026-09-20', 'select sana::text as day from expenses where client_event_id = $1', '2026-09-21'],
])('%s out of the till: the sale that waits on the phone closes its shift before', async (_, pay, day, readDay, next) => {
  const { branches, director } = app.pharmacy
  const source = String(branches[0])
  await keepSale({ branch_id: source, user_id: director.id, sana: day })
  const id = crypto.randomUUID()
  expect(await pay({ day, source, id })).toMatchObject({ ok: true })
  expect((await app.backend.database.owner.query(readDay, [id])).rows).toEqual([{ day: next }])
})
