import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'
import type { RunningBackend } from '../../local-backend/server.ts'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { dayAfter, today } from './days.ts'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'
import { chooseFromMenu, openAnalysis, readTill, restOn } from './steps.ts'

/** The employee earns 3 000 000, and his first cycle ended ten days ago. He owes 300 000 and 200 000. */
async function hire({ director, employee, branches }: Pharmacy, { database }: RunningBackend) {
  await database.owner.query('update profiles set baza_maosh = 3000000 where user_id = $1', [employee.id])
  const { error } = await director.client.rpc('set_employee_hired_at', { _user_id: employee.id, _date: dayAfter(-39) })
  expect(error).toBeNull()
  for (const [miqdor, day] of [
    [300_000, dayAfter(-30)],
    [200_000, dayAfter(-20)],
  ]) {
    const loan = { user_id: employee.id, branch_id: branches[0], miqdor, sabab: 'Uy', created_at: `${day}T12:00:00+05:00` }
    expect((await director.client.from('employee_loans').insert(loan)).error).toBeNull()
  }
}

/** Pays out of the till for the first cycle, as the application does. */
async function pay({ director, employee, branches }: Pharmacy, gross: number, withheld = 0) {
  const { client } = director
  const [user_id, branch_id, id] = [employee.id, branches[0], randomUUID()]
  const { data: cycle } = await client
    .from('salary_cycles')
    .select('id')
    .eq('user_id', user_id)
    .eq('cycle_no', 1)
    .eq('is_deleted', false)
    .single()
  const [yil, oy] = dayAfter(-39).split('-').map(Number)
  const payment = { id, user_id, branch_id, oy, yil, cycle_id: cycle?.id, payment_type: gross < 2_000_000 ? 'avans' : 'oylik' }
  const amounts = { baza_maosh: 3_000_000, jami_maosh: gross, loan_deduction: withheld, paid_amount: gross - withheld }
  expect((await client.from('salary_payments').insert({ ...payment, ...amounts, paid_by: director.id })).error).toBeNull()
  const expense = { branch_id, miqdor: gross, turi: 'Xodim oyligi', sana: today(), client_event_id: id, created_by: director.id }
  const { data: paid } = await client.from('expenses').insert(expense).select('id').single()
  expect((await client.from('salary_payments').update({ expense_id: paid?.id }).eq('id', id)).error).toBeNull()
  const { data: loans } = await client.from('employee_loans').select('id, qoldiq').eq('user_id', user_id).order('created_at')
  let rest = withheld
  for (const loan of loans ?? []) {
    const amount = Math.min(rest, loan.qoldiq)
    rest -= amount
    const repayment = { loan_id: loan.id, user_id, branch_id, amount, note: '1-davr oylikdan ushlab qolindi', payment_date: today() }
    if (amount > 0) expect((await client.from('employee_debt_payments').insert(repayment)).error).toBeNull()
  }
}

const readBooks = async ({ director }: Pharmacy) => ({
  bonuses: (await director.client.from('employee_bonuses').select('amount')).data?.map(({ amount }) => amount),
  expenses: (await director.client.from('expenses').select('miqdor, source').eq('turi', 'Bonus')).data,
})

const card = (page: Page, name: string) => page.locator('.card').filter({ has: page.getByRole('heading', { name }) })

test('an employee follows what he earns and was paid, and a failed read is no empty page', async ({ page, pharmacy, backend, signIn }) => {
  await hire(pharmacy, backend)
  await pay(pharmacy, 700_000)
  await pay(pharmacy, 2_300_000, 400_000)
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
     values ($1, $2, $3, $4::timestamptz, $4::timestamptz + interval '8 hours 15 minutes')`,
    [pharmacy.id, pharmacy.employee.id, pharmacy.branches[0], `${dayAfter(-2)}T09:20:00+05:00`],
  )
  await backend.database.owner.query(`update profiles set created_at = $1 where user_id = $2`, [dayAfter(-39), pharmacy.employee.id])
  // The branch was open every day, and he is missed since he first came.
  await backend.database.owner.query(
    `insert into sales (pharmacy_id, branch_id, user_id, sana, naxt)
     select $1, $2, $3, day, 500 from generate_series($4::date, $5::date, '1 day') day`,
    [pharmacy.id, pharmacy.branches[0], pharmacy.manager.id, dayAfter(-39), dayAfter(-1)],
  )
  // Of each week the day on which this test runs.
  await restOn(backend, new Date(today()).getUTCDay())
  await signIn(page, pharmacy.employee)
  await page.route('**/rest/v1/salary_cycles*', (route) => route.abort())
  await page.goto('/my-salary')
  await expect(page.getByText('Oyligingiz yuklanmadi')).toBeVisible()
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Qayta urinish' }).tap()

  const current = card(page, 'Joriy davr #2')
  await expect(current).toContainText('10/30')
  await expect(current).toContainText(/1\s000\s000 so'm/)
  await expect(current).toContainText(/Kelmagan kunlar1/)
  await expect(card(page, "To'lovlar tarixi").getByRole('listitem')).toContainText([/2\s300\s000 so'm.*Oylik/, /700\s000 so'm.*Avans/])
  await expect(card(page, 'Davrlar tarixi').getByRole('listitem').last()).toContainText("To'langan")
  await page.getByRole('button', { name: /Ishlagan$/ }).tap()
  const day = page.getByRole('dialog')
  await expect(day).toContainText('09:20 → 17:35')
  await expect(day).toContainText('20 daqiqa')
  await expect(day).toContainText("Hududda bo'lgan vaqt0s 0d")
})

test('the director corrects a payment and takes one back, and expense, till and loans follow', async ({
  page,
  pharmacy,
  backend,
  signIn,
}) => {
  await hire(pharmacy, backend)
  await pay(pharmacy, 700_000)
  await pay(pharmacy, 2_300_000, 400_000)
  expect(await readTill(pharmacy)).toBe(-3_100_000)
  await signIn(page, pharmacy.director, '/salary')
  const log = card(page, "To'lovlar tarixi")
  const payments = log.getByRole('listitem')
  await expect(payments).toContainText([/2\s300\s000.*−400\s000 \(qo'lga 1\s900\s000\)/s, /700\s000/])

  await chooseFromMenu(payments.first(), "O'chirish")
  const deleting = page.getByRole('dialog', { name: "Oylik to'lovini o'chirish" })
  await deleting.getByLabel('Sabab').fill('xato kiritildi')
  // It arrives, and its answer does not.
  await loseAnswer(page, 'rpc/audit_soft_delete_salary')
  await deleting.getByRole('button', { name: "O'chirish" }).tap()
  await expect(page.getByText("O'chirildi", { exact: true })).toBeVisible()
  await expect(payments).toHaveCount(1)
  const owed = (amount: RegExp) => page.getByRole('button', { name: /Qarzdorlik/ }).filter({ hasText: amount })
  await expect(owed(/2\s300\s000/)).toBeVisible()
  expect(await readTill(pharmacy)).toBe(-1_200_000)
  await page.getByRole('tab', { name: 'Qarzlar' }).tap()
  await expect(card(page, 'Xodimlar qarzlari')).toContainText(/Jami faol: 500\s000/)
  await page.getByRole('tab', { name: "To'lovlar tarixi" }).tap()

  await chooseFromMenu(payments, 'Tahrirlash')
  const editing = page.getByRole('dialog', { name: /Oylikni tahrirlash/ })
  await editing.getByLabel('Jami maosh').fill('600000')
  await expect(editing.getByLabel("Naqd to'lov")).toHaveValue('600,000')
  await expect(editing.getByText(/-100\s000 so'm/)).toBeVisible()
  await editing.getByLabel('Tahrirlash sababi').fill('    kam')
  await expect(editing.getByRole('button', { name: 'Saqlash' })).toBeDisabled()
  await editing.getByLabel('Tahrirlash sababi').fill('kam berildi')
  await editing.getByRole('button', { name: 'Saqlash' }).tap()
  await expect(payments).toContainText([/600\s000/])
  await expect(owed(/2\s400\s000/)).toBeVisible()
  expect(await readTill(pharmacy)).toBe(-1_100_000)

  await signIn(page, pharmacy.manager, '/salary')
  await expect(payments).toHaveCount(1)
  await expect(payments.getByRole('button')).toHaveCount(0)
})

test('a bonus and its expense are stored together, once', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, `/salary?open=${pharmacy.employee.id}`)
  await page.getByRole('button', { name: 'Bonus', exact: true }).tap()
  const giving = page.getByRole('dialog', { name: /Bonus berish/ })
  const give = giving.getByRole('button', { name: 'Bonus berish' })
  await expect(give).toBeDisabled()
  await giving.getByLabel("Summa (so'm)").fill('150000')
  await giving.getByLabel('Filial / manba').tap()
  await page.getByRole('option', { name: 'Direktordan' }).tap()

  await page.route('**/rest/v1/expenses*', (route) => route.fulfill({ status: 400, json: { message: 'Smena yopilgan', code: 'P0001' } }))
  await give.tap()
  await expect(page.getByText('Smena yopilgan')).toBeVisible()
  expect(await readBooks(pharmacy)).toEqual({ bonuses: [], expenses: [] })

  // The expense arrives, and its answer does not.
  await page.unrouteAll({ behavior: 'wait' })
  await page.route('**/rest/v1/expenses*', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await give.tap()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.unrouteAll({ behavior: 'wait' })
  await give.tap()
  await expect(page.getByText(/Avval yuborilgan yozuv saqlangan: .*, 150\s000 so.m/)).toBeVisible()
  expect(await readBooks(pharmacy)).toEqual({ bonuses: [150_000], expenses: [{ miqdor: 150_000, source: 'director' }] })
  expect(await readTill(pharmacy)).toBe(0)
  await expect(giving).toBeHidden()
  await page.keyboard.press('Escape')
  await page.getByRole('tab', { name: 'Bonuslar' }).tap()
  await expect(card(page, 'Bonuslar')).toContainText(/\+150\s000 so'm/)

  await signIn(page, pharmacy.employee, '/my-salary')
  await expect(card(page, 'Joriy oy')).toContainText(/Bonus \(alohida berilgan\)\+150\s000/)

  await signIn(page, pharmacy.director, '/salary')
  await page.getByRole('tab', { name: 'Bonuslar' }).tap()
  await card(page, 'Bonuslar').getByRole('button', { name: "O'chirish" }).tap()
  await page.getByRole('dialog').getByRole('textbox').fill('boshqa xodimga')
  await page.getByRole('dialog').getByRole('button', { name: "O'chirish" }).tap()
  await expect(page.getByText('Bu oyda bonus berilmagan')).toBeVisible()
  expect(await readBooks(pharmacy)).toMatchObject({ bonuses: [] })
})

test('the statistics count what was paid this year, whatever period it was for', async ({ page, backend, pharmacy, signIn }) => {
  const [year = 0] = today().split('-').map(Number)
  const { director, employee, branches } = pharmacy
  for (const [payment_date, paid_amount, loan_deduction] of [
    [today(), 900_000, 100_000],
    [`${year - 1}-12-31`, 7_000_000, 0],
  ] as const) {
    const payment = {
      user_id: employee.id,
      branch_id: branches[0],
      oy: 12,
      yil: year - 1,
      paid_amount,
      loan_deduction,
      paid_by: director.id,
    }
    const { data } = await director.client
      .from('salary_payments')
      .insert({ ...payment, jami_maosh: paid_amount + loan_deduction })
      .select('id')
      .single()
    await backend.database.owner.query('update salary_payments set payment_date = $2 where id = $1', [data?.id, payment_date])
  }
  await signIn(page, director)
  await openAnalysis(page)
  const statistics = page.locator('.card', { has: page.getByRole('heading', { name: /^Oylik statistikasi/ }) })
  await expect(statistics.getByRole('row').last().getByRole('cell')).toHaveText([
    /./,
    /^900\s000 so'm$/,
    /^100\s000$/,
    /^900\s000 so'm$/,
    /^100\s000$/,
    /^1\s000\s000 so'm$/,
  ])
})
