import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { BoardCycle, SalaryBoardAnswer } from '../../../src/payroll/salaryBoard.ts'
import type { Person } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from '../../testPharmacy.ts'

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

const lend = (amount: number, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'employee_loans', { user_id: employee.id, miqdor: amount, ...more })
const repay = (loan: string, amount: number, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'employee_debt_payments', { loan_id: loan, user_id: employee.id, amount, payment_date: day, ...more })
const debts = () =>
  test.stored('select miqdor::int, qoldiq::int, status from employee_loans where user_id = $1 and not is_deleted order by created_at', [
    employee.id,
  ])
const refused = { code: '42501' }

const board = async (person = branch.manager, now = noon) => {
  const [row] = await test.ask<{ board: SalaryBoardAnswer }>(person, 'select salary_board(null) as board', [], now)
  if (!row) throw new Error('no board')
  return row.board
}
/** His cycles on the board, the oldest first. */
const cycles = async (now = noon) => (await board(branch.manager, now)).cycles.filter((cycle) => cycle.user_id === employee.id)
const short = (list: BoardCycle[]) => list.map(({ cycle_no, start, end, base }) => `${cycle_no} ${start} ${end} ${base}`)
const setProfile = (column: string, value: unknown, now = noon) =>
  test.database.as({ role: 'service_role' }, async (tx) => {
    await tx.query(`select set_config('app.now', $1, true)`, [now])
    await tx.query(`update profiles set ${column} = $2 where user_id = $1`, [employee.id, value])
  })
const hireOn = (date: string, person = branch.manager) =>
  test.ask(person, 'select set_employee_hired_at($1, $2)', [employee.id, date], noon)
const mark = (ids: string[], paid = true, person = branch.manager) =>
  test.ask(person, 'select mark_cycles_paid($1, $2, $3)', [ids, paid, ' naqd '], noon)

/** The first request of a payment; the others follow below. */
const pay = (gross: number, withheld = 0, more: Values = {}, person = branch.manager) =>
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
const spend = (payment: string, miqdor: number, more: Values = {}, person = branch.manager) =>
  branch.save(person, 'expenses', { sana: day, miqdor, turi: 'Xodim oyligi', created_by: person.id, client_event_id: payment, ...more })
const withhold = (payment: string, loan: string, amount: number, more: Values = {}) =>
  repay(loan, amount, { id: payment, note: '1-davr oylikdan ushlab qolindi', created_by: branch.manager.id, ...more })
const correct = (payment: string, changes: Values, person = test.director) =>
  test.ask(person, `select audit_edit_salary($1, $2, 'xato kiritilgan')`, [payment, JSON.stringify(changes)], noon)
const remove = (payment: string) => test.ask(test.director, `select audit_soft_delete_salary($1, 'xato kiritilgan')`, [payment], noon)

it("takes a loan out of the branch's cash, and repayments back into it", async () => {
  await branch.saveSale({ naxt: 500 })
  const loan = await lend(100, { qoldiq: 5, status: 'paid' })
  await repay(loan, 40)
  expect(await debts()).toEqual([{ miqdor: 100, qoldiq: 60, status: 'active' }])
  // The day's sale is saved, so the loan belongs to the next shift.
  expect(await branch.cash()).toEqual(['employee_loan_issued out 100 03-11 Aziz', 'employee_debt_payment in 40 03-10'])
  expect((await branch.reserve()).at(-1)).toBe('loan 100 0 03-11 Xodim qarzi (avto)')

  await expect(repay(loan, 61)).rejects.toThrow("To'lov qarz qoldig'idan katta")
  await repay(loan, 60)
  expect(await debts()).toEqual([{ miqdor: 100, qoldiq: 0, status: 'paid' }])
  expect(await branch.balances()).toMatchObject({ cash: 0 })

  const remove = 'update employee_loans set is_deleted = true where id = $1'
  await test.ask(branch.manager, remove, [loan])
  await test.ask(branch.manager, remove, [loan])
  expect(await branch.balances()).toMatchObject({ cash: 100 })
  expect((await branch.reserve()).at(-1)).toBe("adjust 100 0 03-11 Xodim qarzi o'chirildi — qaytarildi")
  await expect(repay(loan, 1)).rejects.toThrow("Bu qarz o'chirilgan")
})

it("keeps the director's money and unpaid shortages out of the till", async () => {
  await repay(await lend(100, { source: 'director' }), 30)
  await test.insert('employee_loans', {
    pharmacy_id: test.pharmacy.id,
    branch_id: branch.id,
    user_id: employee.id,
    miqdor: 50,
    debt_source: 'kamomad',
  })
  expect(await branch.cash()).toEqual([])
  expect(await branch.reserve()).toEqual([])
})

it('lets each lend what is his to lend', async () => {
  const other = await test.newBranch()
  const cases: [string, Person, Values, boolean][] = [
    ['an employee to himself', employee, { source: 'director' }, true],
    ['an employee to a colleague', employee, { user_id: branch.manager.id }, false],
    ['an employee from another branch', employee, { funding_branch_id: other.id }, false],
    ["a manager from his till to another branch's employee", other.manager, { funding_branch_id: other.id }, true],
    ["a manager from another branch's till", other.manager, {}, false],
    ["a manager in somebody else's name", branch.manager, { created_by: employee.id }, false],
    ['the director from any till', test.director, {}, true],
  ]
  for (const [name, person, more, allowed] of cases) {
    const outcome = lend(10, more, person).then(
      () => true,
      (error) => error.code !== refused.code,
    )
    expect([name, await outcome]).toEqual([name, allowed])
  }
  const loan = await lend(100)
  await expect(repay(loan, 5, {}, employee)).rejects.toMatchObject(refused)
  await expect(repay(loan, 5, { branch_id: other.id }, other.manager)).rejects.toMatchObject(refused)
})

it('returns what is withheld from wages to the till that paid them', async () => {
  const loan = await lend(100, { source: 'director' })
  const own = { pharmacy_id: test.pharmacy.id, branch_id: branch.id }
  const wages = { ...own, user_id: employee.id, oy: 3, yil: 2026, jami_maosh: 500, paid_amount: 470, loan_deduction: 30 }
  const salary = await test.insert('salary_payments', wages)
  const expense = { sana: '2026-03-11', miqdor: 500, turi: 'Xodim oyligi', client_event_id: salary }
  await branch.save(branch.manager, 'expenses', expense)
  const repayment = await repay(loan, 30, { note: '03.2026 oylikdan ushlab qolindi' })
  expect(await branch.cash()).toEqual(['expense out 500 03-11', 'employee_debt_payment in 30 03-11 03.2026 oylikdan ushlab qolindi'])

  await test.stored('update employee_debt_payments set amount = 20 where id = $1', [repayment])
  expect(await debts()).toEqual([{ miqdor: 100, qoldiq: 80, status: 'active' }])
  await test.stored('delete from employee_debt_payments where id = $1', [repayment])
  expect(await debts()).toEqual([{ miqdor: 100, qoldiq: 100, status: 'active' }])
  expect(await branch.balances()).toMatchObject({ cash: -500 })

  const next = await test.insert('salary_payments', { ...wages, oy: 4, created_at: '2099-01-01' })
  const last = await branch.save(branch.manager, 'expenses', {
    sana: '2026-03-11',
    miqdor: 500,
    turi: 'Xodim oyligi',
    client_event_id: next,
  })
  await repay(loan, 30, { note: '04.2026 oylikdan ushlab qolindi' })
  expect(await branch.balances()).toMatchObject({ cash: -970 })
  await test.remove('expenses', last)
  expect(await branch.balances()).toMatchObject({ cash: -500 })
})

it('withholds from wages what somebody owes to his earlier branch', async () => {
  const earlier = await test.newBranch()
  const loan = await earlier.save(test.director, 'employee_loans', { user_id: employee.id, miqdor: 100 })
  const payment = await pay(500, 40)
  await spend(payment, 500)
  await withhold(payment, loan, 40)
  expect(await debts()).toEqual([{ miqdor: 100, qoldiq: 60, status: 'active' }])
  expect([(await branch.balances())?.cash, (await earlier.balances())?.cash]).toEqual([-460, -100])
})

it("keeps a person's opening debt in line with his profile", async () => {
  const owe = (debt: number) => test.stored('update profiles set initial_debt = $2 where user_id = $1', [employee.id, debt])
  await owe(300)
  const [loan] = await test.stored<{ id: string }>('select id from employee_loans where user_id = $1', [employee.id])
  await repay(loan?.id ?? randomUUID(), 100)
  const steps: [number, object[]][] = [
    [350, [{ miqdor: 350, qoldiq: 250, status: 'active' }]],
    [80, [{ miqdor: 80, qoldiq: 0, status: 'paid' }]],
    [0, []],
    [150, [{ miqdor: 150, qoldiq: 50, status: 'active' }]],
  ]
  for (const [debt, left] of steps) {
    await owe(debt)
    expect(await debts()).toEqual(left)
  }
  await test.ask(test.director, 'update employee_loans set is_deleted = true where id = $1', [loan?.id])
  expect(await debts()).toHaveLength(1)
  expect(await branch.cash()).toEqual(['employee_debt_payment in 100 03-10'])
})

it('counts thirty days from the hire day on, and months without one', async () => {
  await test.stored(`update profiles set created_at = '2026-01-20' where user_id = $1`, [employee.id])
  await test.stored('delete from salary_cycles where user_id = $1', [employee.id])
  expect(short(await cycles())).toEqual(['1 2026-01-01 2026-01-31 0', '2 2026-02-01 2026-02-28 0', '3 2026-03-01 2026-03-31 0'])
  await setProfile('baza_maosh', 3000)
  await hireOn('2026-01-30')
  const first = await cycles()
  expect(short(first)).toEqual(['1 2026-01-30 2026-02-28 3000', '2 2026-03-01 2026-03-30 3000'])

  // The account form sends both every time. A raise counts from the running cycle on, also when the hire day changes later.
  await setProfile('hired_at', '2026-01-30T09:00:00+05:00')
  await setProfile('baza_maosh', 4000)
  expect((await cycles()).map(({ id }) => id)).toEqual(first.map(({ id }) => id))
  await hireOn('2026-01-29')
  expect(short(await cycles('2026-03-30T12:00:00+05:00'))).toEqual([
    '1 2026-01-29 2026-02-27 3000',
    '2 2026-02-28 2026-03-29 4000',
    '3 2026-03-30 2026-04-28 4000',
  ])
  const later = '2026-05-29T12:00:00+05:00'
  await setProfile('baza_maosh', 5000, later)
  expect(short(await cycles(later)).slice(-2)).toEqual(['4 2026-04-29 2026-05-28 4000', '5 2026-05-29 2026-06-27 5000'])
  await expect(hireOn('2026-03-11')).rejects.toThrow("Kelgan kun kelajakda bo'lishi mumkin emas")
  await expect(hireOn('0206-03-01')).rejects.toThrow('Kelgan kun yilini tekshiring')

  // Who is to come in two months stands on the board all the same.
  await setProfile('hired_at', '2026-05-10T09:00:00+05:00')
  expect(short(await cycles())).toEqual(['1 2026-05-10 2026-06-08 5000'])
})

it('takes payments and marks along to the cycles of another hire day, also a payment that is just being made', async () => {
  await hireOn('2026-01-01')
  const [first, second, third] = await cycles()
  if (!first || !second || !third) throw new Error('cycles are missing')
  await mark([first.id])
  await pay(50, 0, { cycle_id: second.id }) // after its end
  await pay(100, 0, { cycle_id: third.id, paid_days: ['2026-03-04', '2026-03-03'] })
  await hireOn('2026-01-05')
  await pay(200, 0, { cycle_id: third.id })
  expect((await cycles()).map(({ start, marked_paid, note, gross, paid_days }) => [start, marked_paid, note, gross, paid_days])).toEqual([
    ['2026-01-05', true, 'naqd', 0, []],
    ['2026-02-04', false, null, 50, []],
    ['2026-03-06', false, null, 300, ['2026-03-03', '2026-03-04']],
  ])
  await expect(mark([second.id])).rejects.toThrow('Yozuv topilmadi')
  await mark(
    (await cycles()).map(({ id }) => id),
    false,
  )
  expect((await cycles()).filter((cycle) => cycle.marked_paid || cycle.marked_by_name)).toEqual([])
})

it('leaves ended cycles their salary when the hire day is corrected after a raise', async () => {
  await setProfile('baza_maosh', 3000, '2025-11-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-11-01T09:00:00+05:00', '2025-11-01T09:00:00+05:00')
  await setProfile('baza_maosh', 4000) // in the fifth cycle
  const salaries = async () => (await cycles()).map(({ base }) => base)
  expect(await salaries()).toEqual([3000, 3000, 3000, 3000, 4000])
  await hireOn('2025-10-20') // some days earlier
  expect(await salaries()).toEqual([3000, 3000, 3000, 3000, 4000])
  await hireOn('2025-07-20') // whole cycles before the first one
  expect(await salaries()).toEqual([3000, 3000, 3000, 3000, 3000, 3000, 3000, 4000])
})

it('lets a raise pass by a running cycle that is paid', async () => {
  await setProfile('baza_maosh', 3000)
  await hireOn('2026-02-20')
  const [running] = await cycles()
  const raise = async (salary: number) => {
    await setProfile('baza_maosh', salary)
    return (await cycles()).map(({ base }) => base)
  }
  await pay(1000, 0, { cycle_id: running?.id })
  expect(await raise(4000)).toEqual([4000])
  await pay(3000, 0, { cycle_id: running?.id })
  expect(await raise(5000)).toEqual([4000])
  await hireOn('2026-02-19')
  expect((await cycles()).map(({ base, gross }) => [base, gross])).toEqual([[4000, 4000]])
})

it('owes nothing for the cycles between leaving and coming back', async () => {
  await setProfile('baza_maosh', 3000, '2025-09-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-09-01T09:00:00+05:00', '2025-09-01T09:00:00+05:00')
  await setProfile('employee_status', 'archived', '2025-10-10T18:00:00+05:00')
  await setProfile('employee_status', 'active', '2026-01-05T09:00:00+05:00')
  expect(short(await cycles())).toEqual([
    '1 2025-09-01 2025-09-30 3000',
    '2 2025-10-01 2025-10-30 3000',
    '3 2025-10-31 2025-11-29 0',
    '4 2025-11-30 2025-12-29 0',
    '5 2025-12-30 2026-01-28 3000',
    '6 2026-01-29 2026-02-27 3000',
    '7 2026-02-28 2026-03-29 3000',
  ])
  await hireOn('2025-09-21')
  expect((await cycles()).map(({ base }) => base)).toEqual([3000, 0, 0, 3000, 3000, 3000])
})

it('leaves wages in their cycle when only their day is corrected, and takes an advance along', async () => {
  await hireOn('2026-01-01') // the cycles end on 30 January, 1 March and 31 March
  const [first, second] = await cycles()
  const paid = async () => (await cycles()).map(({ gross }) => gross)
  const payOn = async (sana: string, payment_type: string, cycle: BoardCycle | undefined, more: Values = {}) => {
    const payment = await pay(100, 0, { cycle_id: cycle?.id, payment_type, ...more })
    await spend(payment, 100, { sana })
    return payment
  }
  const wages = await payOn('2026-01-31', 'oylik', first)
  const late = await payOn('2026-01-31', 'avans', first)
  const days = await payOn('2026-02-20', 'avans', second, { paid_days: ['2026-02-19'] })
  for (const payment of [wages, late, days]) await correct(payment, { payment_date: '2026-03-05' })
  expect(await paid()).toEqual([200, 100, 0])

  const advance = await payOn('2026-02-20', 'avans', second)
  await correct(advance, { payment_date: '2026-01-20' })
  expect(await paid()).toEqual([300, 100, 0])
  expect(await test.stored('select oy, yil from salary_payments where id = $1', [advance])).toEqual([{ oy: 1, yil: 2026 }])
})

it('shows the new manager what came with a person who moved to his branch', async () => {
  const next = await test.newBranch()
  await lend(250)
  await pay(500)
  await branch.save(branch.manager, 'employee_bonuses', { user_id: employee.id, amount: 50 })
  await test.insert('attendance', { pharmacy_id: test.pharmacy.id, branch_id: branch.id, user_id: employee.id, keldim_vaqt: noon })
  const found = async (person: Person) => {
    const tables = ['employee_loans', 'salary_payments', 'employee_bonuses', 'attendance', 'salary_records']
    const logged = 'select from salary_payment_log($1, null, null, null, 9, 0)'
    const answers = tables.map((table) => test.ask(person, `select from ${table} where user_id = $1`, [employee.id]))
    return (await Promise.all([...answers, test.ask(person, logged, [employee.id])])).map((rows) => rows.length)
  }
  expect(await found(next.manager)).toEqual([0, 0, 0, 0, 0, 0])
  await setProfile('branch_id', next.id)
  expect(await found(next.manager)).toEqual([1, 1, 1, 1, 1, 1])
})

it('sums wages by the month in which they were paid', async () => {
  await spend(await pay(500, 0, { oy: 2 }), 500)
  const records = await test.ask(branch.manager, 'select oy, yil, jami_maosh::int from salary_records where user_id = $1', [employee.id])
  expect(records).toEqual([{ oy: 3, yil: 2026, jami_maosh: 500 }])
})

it('keeps a loan for which wages were withheld until they are corrected', async () => {
  const loan = await lend(300)
  const payment = await pay(500, 40)
  await spend(payment, 500)
  await withhold(payment, loan, 40)
  const removal = () => test.ask(branch.manager, 'update employee_loans set is_deleted = true where id = $1 returning id', [loan])
  await expect(removal()).rejects.toThrow(/oylikdan 40\sso'm ushlab qolingan/)
  expect(await debts()).toEqual([{ miqdor: 300, qoldiq: 260, status: 'active' }])
  await correct(payment, { loan_deduction: 0, paid_amount: 500 })
  const own = { pharmacy_id: test.pharmacy.id, amount: 25 }
  const payout = await test.insert('motivation_payouts', { ...own, employee_id: employee.id, payout_method: 'debt' })
  await test.insert('employee_debt_payments', {
    ...own,
    loan_id: loan,
    user_id: employee.id,
    source: 'bonus',
    motivation_payout_id: payout,
  })
  await expect(removal()).rejects.toThrow(/25\sso'm qismi bonusdan yopilgan/)
  await test.stored('delete from employee_debt_payments where loan_id = $1', [loan])
  expect(await removal()).toHaveLength(1)
  expect(await branch.balances()).toMatchObject({ cash: -500 })
})

it('keeps payment, expense, loans and till together through corrections and the deletion', async () => {
  await hireOn('2026-01-30')
  const [cycle] = await cycles()
  const [older, newer] = [await lend(300, { created_at: '2026-03-01' }), await lend(200, { created_at: '2026-03-02' })]
  const left = async () => (await debts()).map(({ qoldiq }) => qoldiq)
  const till = async () => (await branch.balances())?.cash
  await branch.saveSale({ naxt: 1 })

  const payment = await pay(2300, 400, { cycle_id: cycle?.id })
  await expect(withhold(payment, older, 300)).rejects.toThrow("o'zgartirilgan") // nobody has spent anything yet
  await spend(payment, 2300)
  await withhold(payment, older, 300)
  await withhold(payment, newer, 100, { id: randomUUID() })
  await expect(withhold(payment, older, 300)).rejects.toMatchObject({ code: '23505' })
  expect([await left(), await till()]).toEqual([[0, 100], -500 - 1900])
  // The shift was closed, so the expense and with it the payment belong to the next day.
  const log = `select pay_date::text, jami_maosh::int, source, cycle_no, oy from salary_payment_log($1, null, '2026-03-01', null, 9, 0)`
  expect(await test.ask(employee, log, [employee.id])).toEqual([
    { pay_date: '2026-03-11', jami_maosh: 2300, source: 'branch', cycle_no: 1, oy: 2 },
  ])

  await correct(payment, { jami_maosh: 2000, loan_deduction: 250, paid_amount: 1750, payment_date: '2026-03-09' })
  expect([await left(), await till()]).toEqual([[50, 200], -500 - 1750])
  expect((await branch.cash()).slice(2).sort()).toEqual([
    'employee_debt_payment in 250 03-09 1-davr oylikdan ushlab qolindi',
    'expense out 2000 03-09',
  ])
  await correct(payment, { loan_deduction: 450 })
  expect([await left(), await till()]).toEqual([[0, 50], -500 - 1550])
  await expect(correct(payment, { loan_deduction: 501 })).rejects.toThrow("To'lov qarz qoldig'idan katta")
  await expect(correct(payment, { user_id: employee.id })).rejects.toMatchObject(refused)
  await expect(correct(payment, { jami_maosh: 1 }, branch.manager)).rejects.toThrow('Bu amal uchun ruxsat yo‘q')

  await remove(payment)
  expect([await left(), await till()]).toEqual([[300, 200], -500])
  expect((await cycles()).map(({ gross }) => gross)).toEqual([0, 0])
})

it('takes wages and bonuses back with the expense that paid them', async () => {
  await hireOn('2026-01-30')
  const loan = await lend(300, { source: 'director' })
  const payment = await pay(500, 40, { cycle_id: (await cycles())[0]?.id })
  const wages = await spend(payment, 500)
  await withhold(payment, loan, 40)
  const client_event_id = randomUUID()
  await branch.save(branch.manager, 'employee_bonuses', { user_id: employee.id, amount: 50, client_event_id })
  const bonus = await spend(client_event_id, 50, { turi: 'Bonus' })
  expect((await cycles()).map(({ gross, bonus }) => [gross, bonus])).toEqual([
    [500, 0],
    [0, 50],
  ])

  for (const expense of [wages, bonus]) await test.remove('expenses', expense)
  expect((await cycles()).map(({ gross, bonus }) => [gross, bonus])).toEqual([
    [0, 0],
    [0, 0],
  ])
  expect([await debts(), await branch.cash()]).toEqual([[{ miqdor: 300, qoldiq: 300, status: 'active' }], []])
})

it('books with a correction what the phone of the payer did not manage to withhold', async () => {
  const loan = await lend(100, { source: 'director' })
  const payment = await pay(500, 40)
  await spend(payment, 500)
  await correct(payment, { jami_maosh: 600, loan_deduction: 40, paid_amount: 560 })
  expect([await debts(), (await branch.balances())?.cash]).toEqual([[{ miqdor: 100, qoldiq: 60, status: 'active' }], -560])
  await expect(withhold(payment, loan, 40)).rejects.toThrow("o'zgartirilgan")
})

it('lets no request that is still on its way pass a correction or a deletion', async () => {
  const loan = await lend(100, { source: 'director' })
  const corrected = await pay(500, 40)
  await correct(corrected, { jami_maosh: 300, loan_deduction: 0, paid_amount: 300 })
  await spend(corrected, 500)
  expect(await branch.cash()).toEqual(['expense out 300 03-10'])
  await expect(withhold(corrected, loan, 40)).rejects.toThrow("o'zgartirilgan")

  const deleted = await pay(500, 40)
  await remove(deleted)
  await expect(spend(deleted, 500)).rejects.toThrow("o'chirilgan")
  await expect(withhold(deleted, loan, 40)).rejects.toThrow("o'chirilgan")
  expect(await branch.balances()).toMatchObject({ cash: -300 })
})

it('lets managers pay and see their own people alone', async () => {
  const other = await test.newBranch()
  await expect(pay(1, 0, {}, other.manager)).rejects.toMatchObject(refused)
  await expect(pay(1, 0, { branch_id: other.id }, other.manager)).rejects.toMatchObject(refused)
  await expect(hireOn('2026-01-01', other.manager)).rejects.toMatchObject(refused)
  const ids = (await cycles()).map(({ id }) => id)
  await test.insert('profiles', { pharmacy_id: test.pharmacy.id, branch_id: other.id, ism: 'Hisobsiz', role: 'xodim' })
  await expect(mark(ids, true, other.manager)).rejects.toMatchObject(refused)
  await expect(board(employee)).rejects.toMatchObject(refused)
  expect((await board(other.manager)).employees.map(({ user_id }) => user_id)).toEqual([other.manager.id])
  expect((await board(test.director)).employees.map(({ user_id }) => user_id)).toContain(employee.id)
})

it('lets a manager decide about the money of his people, and not about his own', async () => {
  const { manager } = branch
  const own = (await board()).cycles.filter((cycle) => cycle.user_id === manager.id).map(({ id }) => id)
  const hire = 'select set_employee_hired_at($1, $2)'
  await expect(mark(own)).rejects.toMatchObject(refused)
  await expect(test.ask(manager, hire, [manager.id, '2015-01-01'])).rejects.toMatchObject(refused)
  const another = await test.pharmacy.hire('menejer', branch.id)
  await mark(own, true, another)
  await test.ask(another, hire, [manager.id, '2026-01-01'])
  // He borrows like everybody, and says who owes it: the server looks at the loan.
  const loan = await lend(100, { user_id: manager.id, source: 'director' })
  await expect(repay(loan, 100)).rejects.toMatchObject(refused)
  await repay(loan, 100, {}, another)
})

it('names for a payment only its own expense, and for good', async () => {
  const [payment, other] = [await pay(500), await pay(300)]
  const [wages, others] = [await spend(payment, 500), await spend(other, 300)]
  const name = (expense: string | null) =>
    test.tryTo(branch.manager, 'update salary_payments set expense_id = $2 where id = $1', [payment, expense])
  expect([await name(null), await name(others), await name(wages)]).toEqual([
    expect.stringMatching(/^42501/),
    expect.stringContaining('Xarajat topilmadi'),
    'ok',
  ])
})

it('takes a bonus back only while it has no expense', async () => {
  const give = (client_event_id: string) =>
    branch.save(branch.manager, 'employee_bonuses', { user_id: employee.id, amount: 50, given_by: branch.manager.id, client_event_id })
  await hireOn('2026-03-01')
  const [lone, spent] = [randomUUID(), randomUUID()]
  const ids = [await give(lone), await give(spent)]
  await spend(spent, 50, { turi: 'Bonus' })
  await test.ask(branch.manager, 'delete from employee_bonuses where id = any ($1)', [ids])
  expect(await test.stored('select client_event_id from employee_bonuses where user_id = $1', [employee.id])).toEqual([
    { client_event_id: spent },
  ])
  expect((await cycles()).at(-1)?.bonus).toBe(50)
})
