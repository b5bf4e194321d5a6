import type { Pharmacy, SignedIn } from '../../local-backend/testPeople.ts'
import { dayAfter } from './days.ts'
import { expect, test } from './fixtures.ts'
import { amount } from './steps.ts'

// A typing mistake on which others have built: what is corrected, they read.

const today = dayAfter(0)

async function till({ director, branches }: Pharmacy) {
  const { data } = await director.client.from('cash_ledger_balances').select('till').eq('branch_id', branches[0]).single().throwOnError()
  return data.till
}

/** One day of the first branch: 300 000 came into the second cash, 400 000 seem to have left it. */
async function fallShort({ branches: [branch_id] }: Pharmacy, { client, id }: SignedIn) {
  const expense = { branch_id, sana: today, turi: 'Transport', miqdor: 400_000, created_by: id }
  await client.from('expenses').insert(expense).throwOnError()
  await client.from('sales').insert({ user_id: id, branch_id, sana: today, uyga_pul: 300_000 }).throwOnError()
}

test('an employee no longer owes a shortage that was a mistyped expense', async ({ page, browser, pharmacy, signIn }) => {
  const { director, employee, manager, branches } = pharmacy
  await fallShort(pharmacy, manager)
  const shortage = { _branch_id: branches[0], _sana: today, _action: 'fill', _amount: 100_000, _source: 'xodim_qarzi', _izoh: null }
  await director.client.rpc('kamomad_submit', { ...shortage, _employee_id: employee.id }).throwOnError()
  const employeesPage = await browser.newPage()
  await signIn(employeesPage, employee, '/my-debts')
  await expect(employeesPage.getByText('Kamomad', { exact: true })).toBeVisible()

  await signIn(page, director, '/muammolar')
  await page.goto('/expenses')
  await page.getByRole('listitem').filter({ hasText: 'Transport' }).getByRole('button', { name: "O'chirish" }).click()
  await page.getByRole('dialog').getByRole('textbox').fill("40 000 o'rniga 400 000")
  await page.getByRole('dialog').getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText("Xarajat o'chirildi va audit jurnalga yozildi")).toBeVisible()
  await expect(employeesPage.getByText('Kamomad', { exact: true })).toBeHidden()
  await employeesPage.goto('/bildirishnomalar')
  await expect(employeesPage.getByText('Kamomad qarzi tuzatildi')).toBeVisible()
  await employeesPage.close()
  await page.goto('/money-flow')
  await expect(page.getByText(/bekor qilingan 400\s000 so'm bor/)).toBeVisible()
})

test('a mistyped sale that was signed for leaves in the till what lies there', async ({ page, pharmacy, signIn }) => {
  const { director, manager, branches } = pharmacy
  const sale = { user_id: manager.id, branch_id: branches[0], sana: today, uyga_pul: 3_000_000 }
  await manager.client.from('sales').insert(sale).throwOnError()
  const signed = { _kunlar: [today], _signature: 'data:image/png;base64,AA', _izoh: null }
  await manager.client.rpc('inkassatsiya_topshir', { _branch_id: branches[0], _payment_type: 'uyga_pul', ...signed }).throwOnError()

  await signIn(page, director, '/sales-history')
  await page.getByRole('button', { name: 'Tahrirlash' }).click()
  await expect(page.getByRole('dialog')).toContainText('Savdo kamaysa, topshirilgan summa ham shuncha kamayadi')
  await amount(page, 'Ikkinchi kassa').fill('300000')
  await page.getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Savdo yangilandi')).toBeVisible()
  expect(await till(pharmacy)).toBe(0)

  await signIn(page, manager, '/cash-collections')
  await expect(page.getByText('300 ming')).toBeVisible()
  const [copy] = await Promise.all([page.waitForEvent('popup'), page.getByRole('button', { name: 'Chekni qayta chop etish' }).tap()])
  await expect(copy.locator('body')).toContainText(/JAMI SUMMA.*300 000 so'm.*imzolangan summa 3\s000\s000 so'm/s)
  await page.goto('/bildirishnomalar')
  await expect(page.getByText(/3\s000\s000\sso'm → 300\s000\sso'm/)).toBeVisible()
})

test('the director deletes a return that was entered on its own', async ({ page, pharmacy, signIn }) => {
  const { director, manager, branches } = pharmacy
  const entry = { branch_id: branches[0], sana: today, summa: 90_000, izoh: 'Ikki marta', created_by: manager.id }
  await manager.client.from('customer_returns').insert(entry).throwOnError()
  expect(await till(pharmacy)).toBe(-90_000)
  await signIn(page, director, `/sales?date=${today}&branch=${branches[0]}`)
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).click()
  await expect(page.getByText('Shu kun oldin kiritilgan')).toBeVisible()
  await page.getByRole('button', { name: "O'chirish" }).click()
  await page.getByRole('dialog').getByRole('textbox').fill('ikki marta kiritilgan')
  await page.getByRole('dialog').getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText('Shu kun oldin kiritilgan')).toBeHidden()
  expect(await till(pharmacy)).toBe(0)
  const { data: notices } = await manager.client.from('notifications').select('title, message').throwOnError()
  const message = expect.stringMatching(/90\s000 so'm\. Sabab: ikki marta kiritilgan$/)
  expect(notices).toEqual([{ title: "Qaytarib olingan tovar o'chirildi", message }])
})

test('the director takes back a repayment with one zero too many, and the employee reads why he owes more', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const { director, manager, employee, branches } = pharmacy
  const loan = { user_id: employee.id, branch_id: branches[0], created_by: manager.id }
  const loans = await manager.client
    .from('employee_loans')
    .insert([100_000, 900_000].map((miqdor) => ({ ...loan, miqdor })))
    .select('id, miqdor')
  const parts = loans.data?.map(({ id, miqdor }) => ({ loan_id: id, amount: Math.min(miqdor, 400_000), created_by: manager.id }))
  await manager.client
    .from('employee_debt_payments')
    .insert(parts ?? [])
    .throwOnError()
  expect(await till(pharmacy)).toBe(-500_000)
  await signIn(page, director, '/employee-debts')
  await page.getByRole('button', { name: /^O'chirish: −400\s000/ }).click()
  await expect(page.getByRole('dialog').getByText(/^500\s000 so'm/)).toBeVisible()
  await page.getByRole('dialog').getByRole('textbox').fill('bitta nol ortiqcha')
  await page.getByRole('dialog').getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText('🔴 Qarzdor')).toBeVisible()
  expect(await till(pharmacy)).toBe(-1_000_000)
  await signIn(page, employee, '/bildirishnomalar')
  await expect(page.getByText(/500\s000\sso'm to'lov o'chirildi/)).toBeVisible()
})
