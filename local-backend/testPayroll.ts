import { afterAll, beforeAll, beforeEach } from 'vitest'
import type { BoardCycle, SalaryBoardAnswer } from '../src/payroll/salaryBoard.ts'
import type { Person } from './testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from './testPharmacy.ts'

// For the tests of wages and loans: a branch with its employee Aziz, both new for each test, and what people do there.

export let test: Awaited<ReturnType<typeof openPharmacy>>
export let branch: LedgerBranch
export let employee: Person

export function startPayroll(): void {
  beforeAll(async () => {
    test = await openPharmacy()
  })
  beforeEach(async () => {
    branch = await test.newBranch()
    employee = await test.pharmacy.hire('xodim', branch.id, { ism: 'Aziz' })
  })
  afterAll(() => test.close())
}

export const lend = (amount: number, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'employee_loans', { user_id: employee.id, miqdor: amount, ...more })
export const repay = (loan: string, amount: number, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'employee_debt_payments', { loan_id: loan, user_id: employee.id, amount, payment_date: day, ...more })
export const debts = () =>
  test.stored(
    'select miqdor::int, qoldiq::int, status from employee_loans where user_id = $1 and not is_deleted order by created_at, miqdor, qoldiq',
    [employee.id],
  )
export const refused = { code: '42501' }

export const board = async (person = branch.manager, now = noon, isBrief = true) => {
  const [row] = await test.ask<{ board: SalaryBoardAnswer }>(person, 'select salary_board(null, $1) as board', [isBrief], now)
  if (!row) throw new Error('no board')
  return row.board
}
/** His cycles on the board, the oldest first. */
export const cycles = async (now = noon, isBrief = true) =>
  (await board(branch.manager, now, isBrief)).cycles.filter((cycle) => cycle.user_id === employee.id)
export const short = (list: BoardCycle[]) => list.map(({ cycle_no, start, end, base }) => `${cycle_no} ${start} ${end} ${base}`)
export const setProfile = (column: string, value: unknown, now = noon) =>
  test.database.as({ role: 'service_role' }, async (tx) => {
    await tx.query(`select set_config('app.now', $1, true)`, [now])
    await tx.query(`update profiles set ${column} = $2 where user_id = $1`, [employee.id, value])
  })
export const hireOn = (date: string, person = branch.manager) =>
  test.ask(person, 'select set_employee_hired_at($1, $2)', [employee.id, date], noon)
export const mark = (ids: string[], paid = true, person = branch.manager) =>
  test.ask(person, 'select mark_cycles_paid($1, $2, $3)', [ids, paid, ' naqd '], noon)

/** The first request of a payment; the others follow below. */
export const pay = (gross: number, withheld = 0, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'salary_payments', {
    user_id: employee.id,
    oy: 2,
    yil: 2026,
    jami_maosh: gross,
    loan_deduction: withheld,
    paid_amount: gross - withheld,
    paid_by: person.id,
    ...more,
  })
export const spend = (payment: string, miqdor: number, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'expenses', { sana: day, miqdor, turi: 'Xodim oyligi', created_by: person.id, client_event_id: payment, ...more })
export const withhold = (payment: string, loan: string, amount: number, more: Values = {}) =>
  repay(loan, amount, { id: payment, note: '1-davr oylikdan ushlab qolindi', created_by: branch.manager.id, ...more })
export const correct = (payment: string, changes: Values, person = test.director) =>
  test.ask(person, `select audit_edit_salary($1, $2, 'xato kiritilgan')`, [payment, JSON.stringify(changes)], noon)
export const remove = (payment: string) =>
  test.ask(test.director, `select audit_soft_delete_salary($1, 'xato kiritilgan')`, [payment], noon)
