import { randomUUID } from 'node:crypto'
import { expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { branch, correct, debts, employee, lend, pay, refused, repay, spend, startPayroll, test, withhold } from '../../testPayroll.ts'
import { noon, type Values } from '../../testPharmacy.ts'

startPayroll()

it("takes a loan out of the branch's cash, and repayments back into it", async () => {
  await branch.saveSale({ naxt: 500 })
  const loan = await lend(100, { qoldiq: 5, status: 'paid' })
  await repay(loan, 40)
  expect(await debts()).toEqual([{ miqdor: 100, qoldiq: 60, status: 'active' }])
  // The day's sale is saved, so the loan belongs to the next shift.
  expect(await branch.cash()).toEqual(['employee_loan_issued out 100 03-11', 'employee_debt_payment in 40 03-10'])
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

it('tells manager and director when somebody lends himself money, and him when they lend it', async () => {
  await lend(700)
  const own = await test.ask<{ message: string }>(employee, 'select message from notifications')
  expect(own.map(({ message }) => message)).toEqual([expect.stringMatching(/^Sizga 700\sso'm qarz berildi\.$/)])
  await lend(500, { branch_id: branch.id, sabab: 'avans' }, employee)
  const told = await test.stored<{ user_id: string; message: string }>(
    `select user_id, message from notifications where type = 'loan' and message like '%500%'`,
  )
  expect(told.map(({ user_id }) => user_id).sort()).toEqual([branch.manager.id, test.director.id].sort())
  expect(told[0]?.message).toMatch(/^Aziz: 500\sso'm\. Izoh: avans$/)
  const authors = await test.stored('select created_by from cash_ledger where branch_id = $1 order by id', [branch.id])
  expect(authors, 'his colleagues read it').toEqual([{ created_by: branch.manager.id }, { created_by: null }])
})

it('lends nothing on the request of who was archived meanwhile, but takes the right sum of a loan that he has got', async () => {
  const ask = `insert into sorovlar (user_id, turi, sarlavha, miqdor, sana_boshlanish, sana_tugash) values (auth.uid(), 'pul', 'Avans', 5, now(), now())`
  await test.ask(employee, ask)
  await test.stored('update profiles set archived_at = now() where user_id = $1', [employee.id])
  const decide = (status: string) => test.tryTo(branch.manager, 'update requests set status = $1, decided_by = auth.uid()', [status])
  expect(await decide('approved')).toMatch('Xodim arxivda')
  expect(await decide('rejected')).toBe('ok')
  await lend(200)
  expect(await debts()).toEqual([{ miqdor: 200, qoldiq: 200, status: 'active' }])
})

it('lets what was repaid of a loan entered twice pay the others', async () => {
  const twice = await lend(200)
  await lend(200, { source: 'director' })
  const [second, third] = [await lend(100, { created_at: '2026-03-09T12:00:00+05:00' }), await lend(300)]
  await repay(twice, 200)
  await repay(second, 50)
  await test.ask(branch.manager, `update employee_loans set is_deleted = true, delete_reason = 'Ikki marta' where id = $1`, [twice])
  const left = await test.stored('select sum(qoldiq)::int as left from employee_loans where id = any ($1)', [[second, third]])
  expect(left).toEqual([{ left: 150 }])
  expect(await branch.balances()).toMatchObject({ cash: -150 })
  const [notice] = await test.ask<{ message: string }>(employee, `select message from notifications where title = 'Qarz o''chirildi'`)
  expect(notice?.message).toMatch(/Ikki marta\. Unga to'langan 200\sso'm boshqa qarzlaringizga o'tdi$/)
})

it('tells the director of a loan that a manager deletes, and keeps it in the journal', async () => {
  const loan = await lend(500_000, { source: 'director' })
  await test.ask(branch.manager, `update employee_loans set is_deleted = true, delete_reason = 'Qaytardi' where id = $1`, [loan])
  const journal = `select reason, old_data ->> 'miqdor' as sum, old_data ->> 'user_id' as person from audit_log where record_id = $1 and action = 'SOFT_DELETE'`
  expect(await test.ask(test.director, journal, [loan])).toEqual([{ reason: 'Qaytardi', sum: '500000', person: employee.id }])
  const told = await test.ask<{ message: string }>(
    test.director,
    `select message from notifications where title = 'Xodim qarzi o''chirildi' and user_id = $1 and message like '%Qaytardi'`,
    [test.director.id],
  )
  expect(told).toEqual([{ message: expect.stringMatching(/: Aziz, 500\s000\sso'm\. Sabab: Qaytardi$/) }])
})

it('lets what was repaid of a mistyped loan pay the right one that is entered later that day', async () => {
  const remove = async (loan: string, now?: string) => {
    await repay(loan, 40)
    await test.ask(branch.manager, 'update employee_loans set is_deleted = true where id = $1', [loan], now)
  }
  await remove(await lend(100), '2026-03-09T12:00:00+05:00')
  await remove(await lend(1000), noon)
  await lend(100, { source: 'director' })
  await lend(100)
  expect(await debts()).toMatchObject([{ qoldiq: 60 }, { qoldiq: 100 }])
  expect(await branch.balances()).toMatchObject({ cash: -20 })
})

it('lets the director take back a mistyped repayment from all the loans on which it lies, and tells both sides', async () => {
  const [first, second] = [await lend(100), await lend(300)]
  await repay(first, 20)
  const parts = [
    [first, 80],
    [second, 220],
  ].map(([loan, amount]) => [randomUUID(), loan, amount, branch.manager.id])
  const [part] = await test.ask<{ id: string }>(
    branch.manager,
    `insert into employee_debt_payments (id, loan_id, amount, created_by) values ($1, $2, $3, $4), ($5, $6, $7, $8) returning id`,
    parts.flat(),
    '2026-03-10T15:00:00+05:00',
  )
  const takeBack = (person: Person) => test.ask(person, `select delete_employee_repayment($1, 'bitta nol ortiqcha')`, [part?.id])
  await expect(takeBack(branch.manager)).rejects.toMatchObject(refused)
  await takeBack(test.director)
  expect(await debts()).toMatchObject([{ qoldiq: 80 }, { qoldiq: 300 }])
  expect(await branch.balances()).toMatchObject({ cash: -380 })
  for (const person of [employee, branch.manager]) {
    const told = await test.ask<{ message: string }>(person, `select message from notifications where title like '%to''lovi o''chirildi'`)
    expect(told).toEqual([{ message: expect.stringMatching(/300\sso'm.*Sabab: bitta nol ortiqcha$/) }])
  }
  await expect(takeBack(test.director)).rejects.toThrow('Yozuv topilmadi')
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
  const wages = {
    ...own,
    user_id: employee.id,
    oy: 3,
    yil: 2026,
    jami_maosh: 500,
    paid_amount: 470,
    loan_deduction: 30,
    paid_by: branch.manager.id,
  }
  const salary = await test.insert('salary_payments', wages)
  const expense = { sana: '2026-03-11', miqdor: 500, turi: 'Xodim oyligi', client_event_id: salary }
  await branch.save(branch.manager, 'expenses', expense)
  const repayment = await repay(loan, 30, { note: '03.2026 oylikdan ushlab qolindi' })
  expect(await branch.cash()).toEqual(['expense out 500 03-11', 'employee_debt_payment in 30 03-11'])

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
  await test.stored(`update profiles set status = 'approved' where user_id = $1`, [employee.id])
  expect(await test.ask(employee, `select from notifications where title = 'Boshlang''ich qarz'`), 'one for each change').toHaveLength(5)
  await test.ask(test.director, 'update employee_loans set is_deleted = true where id = $1', [loan?.id])
  expect(await debts()).toHaveLength(1)
  expect(await branch.cash()).toEqual(['employee_debt_payment in 100 03-10'])
})

it('lets what wages have withheld for a mistyped loan pay the right ones that are entered already', async () => {
  const mistake = await lend(500)
  const payment = await pay(500, 90)
  await spend(payment, 500)
  await withhold(payment, mistake, 90)
  await lend(50, { created_at: '2026-03-09T12:00:00+05:00' })
  const remove = () => test.ask(branch.manager, 'update employee_loans set is_deleted = true where id = $1', [mistake])
  await expect(remove()).rejects.toThrow(/ushlab qolingan/)
  await lend(60)
  await remove()
  expect(await debts()).toMatchObject([{ qoldiq: 0 }, { qoldiq: 20 }])
  expect(await branch.balances()).toMatchObject({ cash: -520 })
  await correct(payment, { loan_deduction: 0, paid_amount: 500 })
  expect([await debts(), await branch.balances()]).toMatchObject([[{ qoldiq: 50 }, { qoldiq: 60 }], { cash: -610 }])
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
