import { randomUUID } from 'node:crypto'
import { expect, it } from 'vitest'
import { type BoardCycle, cycleLabel } from '../../../src/payroll/salaryBoard.ts'
import type { Person } from '../../testDatabase.ts'
import {
  board,
  branch,
  correct,
  cycles,
  debts,
  employee,
  hireOn,
  lend,
  mark,
  pay,
  refused,
  remove,
  repay,
  setProfile,
  spend,
  startPayroll,
  test,
  withhold,
} from '../../testPayroll.ts'
import { noon, type Values } from '../../testPharmacy.ts'

startPayroll()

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
  for (const payment_date of ['2025-02-20', '2026-02-20']) await correct(advance, { payment_date }) // the wrong year first
  expect(await paid()).toEqual([200, 200, 0])
})

it('calls what closes a cycle its wages, also when only the corrected sum does', async () => {
  await setProfile('baza_maosh', 3000)
  const [cycle] = await cycles()
  const payment = await pay(300, 0, { cycle_id: cycle?.id, payment_type: 'avans' })
  const type = async () => (await test.stored('select payment_type from salary_payments where id = $1', [payment]))[0]?.payment_type
  await correct(payment, { jami_maosh: 3000, paid_amount: 3000 })
  expect(await type()).toBe('oylik')
  await correct(payment, { jami_maosh: 2999, paid_amount: 2999 })
  expect(await type()).toBe('avans')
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

it('tells an employee of his wages, once, whoever pays', async () => {
  const [month] = await cycles()
  await pay(500, 100, { cycle_id: month?.id })
  await hireOn('2026-01-30')
  const [first] = await cycles()
  await pay(700, 0, { cycle_id: first?.id })
  // An older application tells it, too.
  const notice = `insert into notifications (user_id, title, message, type, link) values ($1, 'Oylik tushdi 💰', '700', 'salary', '/my-salary')`
  await test.ask(branch.manager, notice, [employee.id], noon)
  await mark([first?.id ?? ''])
  const told = await test.ask<{ message: string }>(employee, 'select message from notifications order by length(message) desc')
  const label = (cycle?: BoardCycle) => cycle && cycleLabel(cycle)
  expect(told.map(({ message }) => message.replaceAll('\u00a0', ' '))).toEqual([
    `${label(month)} uchun 400 so'm to'landi. Qarzdan 100 so'm ushlab qolindi.`,
    `1 ta davr (30.01.2026 – 28.02.2026). Kim: ${(await test.stored('select ism from profiles where user_id = $1', [branch.manager.id]))[0]?.ism}`,
    `${label(first)} uchun 700 so'm to'landi.`,
  ])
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
  expect((await branch.cash()).slice(2).sort()).toEqual(['employee_debt_payment in 250 03-09', 'expense out 2000 03-09'])
  await correct(payment, { loan_deduction: 450 })
  expect([await left(), await till()]).toEqual([[0, 50], -500 - 1550])
  await expect(correct(payment, { loan_deduction: 501 })).rejects.toThrow("To'lov qarz qoldig'idan katta")
  await expect(correct(payment, { user_id: employee.id })).rejects.toMatchObject(refused)
  await expect(correct(payment, { jami_maosh: 1 }, branch.manager)).rejects.toThrow('Bu amal uchun ruxsat yo‘q')

  await remove(payment)
  expect([await left(), await till()]).toEqual([[300, 200], -500])
  expect((await cycles()).map(({ gross }) => gross)).toEqual([0, 0])
  const told = await test.ask(employee, `select title from notifications where type = 'salary' order by title`)
  expect(told.map(({ title }) => title)).toEqual(["Oylik to'lovi o'chirildi", "Oylik to'lovi tuzatildi", 'Oylik tushdi 💰'])
})

it('keeps the amounts that one director has corrected when another one moves the payment, or has not seen them', async () => {
  const payment = await pay(1000)
  await correct(payment, { jami_maosh: 800, paid_amount: 800 })
  const seen = { jami_maosh: 1000, loan_deduction: 0, paid_amount: 1000 }
  const correctLate = (changes: object) =>
    test.ask(test.director, `select audit_edit_salary($1, $2, 'xato kiritilgan', $3)`, [payment, changes, seen], noon)
  await correctLate({ payment_date: '2026-03-05' })
  await expect(correctLate({ ...seen, bonus: 5 })).rejects.toThrow("hozirgina o'zgartirilgan")
  const stored = await test.stored('select jami_maosh::int, bonus::int, payment_date::text from salary_payments where id = $1', [payment])
  expect(stored).toEqual([{ jami_maosh: 800, bonus: 0, payment_date: '2026-03-05' }])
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

it('takes a bonus back only while it has no expense, which tells the employee of it', async () => {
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
  const told = await test.stored<{ message: string }>(`select message from notifications where user_id = $1`, [employee.id])
  expect(told).toEqual([{ message: expect.stringMatching(/^50 so'm\. Kim: menejer/) }])
})

it('refuses wages of a cycle that somebody else has just paid', async () => {
  await hireOn('2026-02-20')
  const [cycle] = await cycles()
  const seen = { cycle_id: cycle?.id, paid_before: 0 }
  await pay(3000, 0, seen)
  await expect(pay(3000, 0, seen, test.director)).rejects.toThrow("hozirgina boshqa to'lov yozildi")
  await pay(500, 0, { ...seen, paid_before: 3000 }) // who sees it may give more
})
