import { randomUUID } from 'node:crypto'
import type { Page } from '@playwright/test'
import exceljs from 'exceljs'
import type { RunningBackend } from '../../local-backend/server.ts'
import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { type Clock, expect, test } from './fixtures.ts'
import { chooseFromMenu } from './steps.ts'

// What somebody has earned and owes, over months: all pages tell the same.

const today = '2026-03-10'

/** The employee is hired on the first of January and earns 3 000 000: his cycles end on 30 January, 1 March and 31 March. */
async function hire({ director, employee }: Pharmacy, { database }: RunningBackend, goTo: Clock, day = '2026-01-01') {
  await goTo(day)
  await database.owner.query(`update profiles set ism = 'Aziz Karimov', baza_maosh = 3000000 where user_id = $1`, [employee.id])
  await director.client.rpc('set_employee_hired_at', { _user_id: employee.id, _date: day }).throwOnError()
}

const lend = ({ employee, branches }: Pharmacy, lender: SignedIn, miqdor: number) =>
  lender.client
    .from('employee_loans')
    .insert({ id: randomUUID(), user_id: employee.id, branch_id: branches[0], miqdor })
    .select('id')
    .single()
    .throwOnError()

/** Pays as the application does, out of the branch's till. */
async function pay({ manager, employee, branches }: Pharmacy, cycle_no: number, gross: number, sana: string, loan?: string, withheld = 0) {
  const { client } = manager
  const [id, own] = [randomUUID(), { user_id: employee.id, branch_id: branches[0] }]
  await client.rpc('salary_board', { _branch: null }).throwOnError() // begins the cycles of today
  const cycles = client.from('salary_cycles').select('id').eq('user_id', employee.id).eq('is_deleted', false)
  const { data: cycle } = await cycles.eq('cycle_no', cycle_no).single().throwOnError()
  const amounts = { jami_maosh: gross, loan_deduction: withheld, paid_amount: gross - withheld }
  const payment = { id, ...own, ...amounts, oy: 1, yil: 2026, cycle_id: cycle.id, payment_type: gross < 3_000_000 ? 'avans' : 'oylik' }
  await client
    .from('salary_payments')
    .insert({ ...payment, paid_by: manager.id })
    .throwOnError()
  const expense = { branch_id: branches[0], miqdor: gross, turi: 'Xodim oyligi', sana, client_event_id: id, created_by: manager.id }
  await client.from('expenses').insert(expense).throwOnError()
  if (!loan) return id
  const repayment = { id, loan_id: loan, ...own, amount: withheld, payment_date: sana, created_by: manager.id }
  await client
    .from('employee_debt_payments')
    .insert({ ...repayment, note: '1-davr oylikdan ushlab qolindi' })
    .throwOnError()
  return id
}

type Sums = {
  /** Of the cycles that have ended. */
  unpaid: number
  paid: number
  debt: number
  takeHome: number
  /** The cycles that end in March: what was paid of each, and what is missing. */
  march: [paid: number, missing: number][]
}
/** The sum as a page writes it, right behind its label. */
const figure = (sum: number, label = '') =>
  new RegExp(`${label || '(?<!\\d\\s?)'}${sum.toLocaleString('en-US').replaceAll(',', '\\s')}(?!\\s?\\d)`)

type SignIn = (page: Page, person: SignedIn, path?: string) => Promise<void>

/** Looks at the board of wages with its sheet and its workbook, at the profile, at the debts and at the employee's home. */
async function expectSums(page: Page, signIn: SignIn, { manager, employee }: Pharmacy, sums: Sums) {
  await signIn(page, manager, '/salary')
  const card = page.getByRole('button', { name: /^Aziz Karimov/ })
  await expect(card).toContainText(sums.unpaid ? figure(sums.unpaid, 'Qarzdorlik') : "Qarz yo'q")
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Excel' }).tap()
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(await (await download).path())
  const rows = workbook.worksheets[0]?.getRows(1, 40)?.filter((row) => row.getCell(2).value === 'Aziz Karimov') ?? []
  expect(rows.map((row) => [row.getCell(7).value, row.getCell(8).value])).toEqual(sums.march)

  await card.tap()
  const sheet = page.getByRole('dialog', { name: 'Aziz Karimov' })
  await expect(sheet).toContainText(figure(sums.unpaid, 'Qarzdorlik'))
  await expect(sheet).toContainText(figure(sums.paid, "Jami to'langan"))
  await expect(sheet.getByText(/Xodimning qarzi/)).toHaveCount(sums.debt ? 1 : 0)
  if (sums.debt) await expect(sheet.getByText(/Xodimning qarzi/)).toContainText(figure(sums.debt))
  await sheet.getByRole('radio', { name: "To'lovlar" }).tap()
  await expect(sheet).toContainText(sums.paid ? figure(sums.paid, 'Jami oylik') : "To'lovlar topilmadi")

  const { data: profile } = await manager.client.from('profiles').select('id').eq('user_id', employee.id).single()
  await page.goto(`/employee/${profile?.id}`)
  await expect(page.locator('dl, .card').filter({ hasText: 'Yagona qarz balansi' }).last()).toContainText(figure(sums.debt))

  await page.goto('/employee-debts')
  const debtor = page.getByRole('group', { name: 'Aziz Karimov' })
  if (sums.debt) await expect(debtor).toContainText(figure(sums.debt, 'Hozirgi qarzdorlik'))
  else await expect(page.getByText("Yozuv yo'q").or(debtor.getByText('🟢 Qarz yopilgan'))).toBeVisible()

  await signIn(page, employee)
  const tile = (name: string) => page.locator('.card').filter({ has: page.getByText(name, { exact: true }) })
  await expect(tile('Mening qarzim')).toContainText(figure(sums.debt))
  await expect(tile("Qo'lga olaman")).toContainText(figure(sums.takeHome))
}

const running: Sums['march'][number] = [0, 3_000_000]

test('a corrected day leaves wages with their cycle', async ({ page, backend, pharmacy, signIn, goTo }) => {
  await hire(pharmacy, backend, goTo)
  await goTo('2026-01-31')
  await pay(pharmacy, 1, 3_000_000, '2026-01-31')
  await goTo('2026-03-02')
  await pay(pharmacy, 2, 3_000_000, '2026-03-02')
  await goTo(today)
  await signIn(page, pharmacy.director, `/salary?open=${pharmacy.employee.id}`)
  await page.getByRole('radio', { name: "To'lovlar" }).tap()
  await chooseFromMenu(page.getByRole('dialog').getByRole('listitem').filter({ hasText: '02.03.2026' }), 'Tahrirlash')
  const editing = page.getByRole('dialog', { name: /Oylikni tahrirlash/ })
  await editing.getByLabel("To'lov sanasi").tap()
  await page.getByRole('gridcell').filter({ hasText: /^3$/ }).first().getByRole('button').tap()
  await expect(editing.getByText("Xarajat, kassa 2026-03-03 sanasiga ko'chiriladi")).toBeVisible()
  await editing.getByLabel('Tahrirlash sababi').fill('bir kun keyin')
  await editing.getByRole('button', { name: 'Saqlash' }).tap()
  await expect(page.getByText("Oylik to'lovi tahrirlandi")).toBeVisible()
  await expectSums(page, signIn, pharmacy, {
    ...{ unpaid: 0, paid: 6_000_000, debt: 0, takeHome: 3_000_000 },
    march: [running, [3_000_000, 0]],
  })
})

test('a hire day that is corrected after a raise changes no salary of the past', async ({ page, backend, pharmacy, signIn, goTo }) => {
  await hire(pharmacy, backend, goTo)
  await goTo('2026-03-05')
  await backend.database.owner.query('update profiles set baza_maosh = 4000000 where user_id = $1', [pharmacy.employee.id])
  await pay(pharmacy, 3, 1_000_000, '2026-03-05')
  await goTo(today)
  await pharmacy.director.client.rpc('set_employee_hired_at', { _user_id: pharmacy.employee.id, _date: '2025-12-30' }).throwOnError()
  await expectSums(page, signIn, pharmacy, {
    ...{ unpaid: 6_000_000, paid: 1_000_000, debt: 0, takeHome: 3_000_000 },
    march: [[1_000_000, 3_000_000]],
  })
})

test('who moves to another branch takes along what he was paid and what he owes', async ({ page, backend, pharmacy, signIn, goTo }) => {
  await hire(pharmacy, backend, goTo)
  await goTo('2026-01-31')
  const { data: loan } = await lend(pharmacy, pharmacy.director, 500_000)
  await pay(pharmacy, 1, 3_000_000, '2026-01-31', loan.id, 250_000)
  await goTo(today)
  const { branches, employee, manager } = pharmacy
  // His new manager comes from elsewhere, and has nothing to do with what was before.
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = any ($2)', [
    branches[1],
    [employee.id, manager.id],
  ])
  await expectSums(page, signIn, pharmacy, {
    ...{ unpaid: 3_000_000, paid: 3_000_000, debt: 250_000, takeHome: 2_750_000 },
    march: [running, [0, 3_000_000]],
  })
})

test('who was away for two months is owed nothing for them', async ({ page, backend, pharmacy, signIn, goTo }) => {
  await hire(pharmacy, backend, goTo, '2025-11-02') // until 1 December, 31 December, 30 January, 1 March and 31 March
  const { director, employee } = pharmacy
  const setStatus = (status: string) =>
    director.client.rpc('set_employee_status', { _target_user_id: employee.id, _new_status: status, _reason: 'Oilaviy' }).throwOnError()
  await goTo('2025-11-28')
  await setStatus('archived')
  await goTo('2026-03-04')
  await setStatus('active')
  await goTo(today)
  await expectSums(page, signIn, pharmacy, {
    ...{ unpaid: 3_000_000, paid: 0, debt: 0, takeHome: 3_000_000 },
    march: [running, [0, 0]],
  })
})

test('who left, came back to another branch and was hired anew within a month begins anew, and loses nothing', async ({
  page,
  backend,
  pharmacy,
  signIn,
  goTo,
}) => {
  await hire(pharmacy, backend, goTo)
  const { branches, director, employee, manager } = pharmacy
  await goTo('2026-01-31')
  await lend(pharmacy, manager, 500_000)
  await pay(pharmacy, 1, 3_000_000, '2026-01-31')
  await goTo('2026-03-02')
  await pay(pharmacy, 2, 3_000_000, '2026-03-02')
  const setStatus = (status: string) =>
    director.client.rpc('set_employee_status', { _target_user_id: employee.id, _new_status: status, _reason: 'Oilaviy' }).throwOnError()
  await goTo('2026-03-04')
  await setStatus('archived')
  await goTo('2026-03-08')
  await setStatus('active')
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = any ($2)', [
    branches[1],
    [employee.id, manager.id],
  ])
  await director.client.rpc('set_employee_hired_at', { _user_id: employee.id, _date: '2026-03-08' }).throwOnError()
  await goTo(today)
  await expectSums(page, signIn, pharmacy, {
    ...{ unpaid: 300_000, paid: 6_000_000, debt: 500_000, takeHome: 2_500_000 },
    march: [
      [0, 300_000],
      [3_000_000, 0],
    ],
  })
})

test('a loan that wages have paid back in part stays until they are corrected', async ({ page, backend, pharmacy, signIn, goTo }) => {
  await hire(pharmacy, backend, goTo)
  await goTo('2026-03-02')
  const { data: loan } = await lend(pharmacy, pharmacy.manager, 400_000)
  const wages = await pay(pharmacy, 2, 3_000_000, '2026-03-02', loan.id, 150_000)
  await goTo(today)
  await signIn(page, pharmacy.manager, '/employee-debts')
  const remove = async () => {
    await page.getByRole('button', { name: /^O'chirish: 400/ }).tap()
    const deleting = page.getByRole('dialog', { name: "Qarzni o'chirish" })
    await deleting.getByLabel('Sabab').fill('xato kiritildi')
    await deleting.getByRole('button', { name: "O'chirish" }).tap()
  }
  await remove()
  await expect(page.getByText(/oylikdan 150\s000\sso'm ushlab qolingan/)).toBeVisible()
  const sums = { unpaid: 3_000_000, paid: 3_000_000, takeHome: 2_750_000, march: [running, [3_000_000, 0]] as Sums['march'] }
  await expectSums(page, signIn, pharmacy, { ...sums, debt: 250_000 })

  const changes = { jami_maosh: 3_000_000, loan_deduction: 0, paid_amount: 3_000_000, bonus: 0, jarima: 0 }
  await pharmacy.director.client.rpc('audit_edit_salary', { _payment_id: wages, _changes: changes, _reason: 'qarz xato' }).throwOnError()
  await signIn(page, pharmacy.manager, '/employee-debts')
  await remove()
  await expect(page.getByText("✅ Qarz o'chirildi")).toBeVisible()
  await expectSums(page, signIn, pharmacy, { ...sums, debt: 0, takeHome: 3_000_000 })
})
