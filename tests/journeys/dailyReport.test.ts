import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { androidShell } from '../phone/androidShell.ts'
import { dayAfter, inUzbek, today } from './days.ts'
import { expect, test } from './fixtures.ts'

/** The till pays for transport, and then the employee closes the day. */
async function enterDay({ manager, employee, branches: [branch_id] }: Pharmacy): Promise<void> {
  const sana = today()
  const expense = { branch_id, sana, miqdor: 40_000, turi: 'Transport', created_by: manager.id }
  await manager.client.from('expenses').insert(expense).throwOnError()
  const sale = { user_id: employee.id, branch_id, sana, naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000 }
  const { data } = await employee.client.from('sales').insert(sale).select('id').single().throwOnError()
  const customerReturn = { branch_id, sana, summa: 60_000, created_by: employee.id, sale_id: data.id }
  await employee.client.from('customer_returns').insert(customerReturn).throwOnError()
}

const tile = (page: Page, title: string) => page.getByRole('button', { name: title })

test("the director reads a branch's day, and has it told once more", async ({ page, pharmacy, signIn }) => {
  const { director, manager, employee, branches } = pharmacy
  // Lent from the director's own money: told, but counted nowhere.
  const loan = { user_id: employee.id, branch_id: branches[0], miqdor: 50_000, source: 'director', created_by: director.id }
  await director.client.from('employee_loans').insert(loan).throwOnError()
  await enterDay(pharmacy)
  await signIn(page, director, '/daily-report')
  await expect(page.getByText('— qarz (Direktor)')).toBeVisible()
  const figures = {
    'Jami savdo aylanmasi': "1 500 000 so'm",
    'Sof savdo': "1 440 000 so'm",
    'Daromad (+ ikkinchi kassa qoldig‘i)': "1 400 000 so'm",
    'Yalpi foyda (ustama 20%)': "240 000 so'm",
    'Sof foyda (yalpi − xarajat)': "200 000 so'm",
  }
  for (const [title, amount] of Object.entries(figures)) await expect(tile(page, title)).toContainText(amount)
  const line = (label: string) => page.locator('dl > div').filter({ hasText: label })
  await expect(line('Jami chiqim')).toContainText("−100 000 so'm")
  await expect(line('Uyga topshirishga qoldi')).toContainText("+200 000 so'm")
  await expect(page.getByText('Inkassatsiya kutilmoqda')).toBeVisible()

  await expect(page.getByText('jami 1 marta')).toBeVisible()
  await page.getByRole('button', { name: 'Bildirishnomani qayta yuborish' }).dblclick()
  await expect(page.getByText('Navbatga qo‘yildi, lekin telefon ulanmagan — yangi Android ilovaga kiring')).toBeVisible()
  await expect(page.getByText('jami 2 marta')).toBeVisible()

  // Money that was handed over is not spent, but it has left the till.
  const handOver = {
    _branch_id: branches[0],
    _payment_type: 'uyga_pul',
    _kunlar: [today()],
    _signature: 'data:image/png;base64,AA',
    _izoh: null,
  }
  await manager.client.rpc('inkassatsiya_topshir', handOver).throwOnError()
  await page.goto('/money-flow')
  await expect(tile(page, 'Jami kirim')).toContainText("300 000 so'm")
  await expect(tile(page, 'Jami chiqim')).toContainText("300 000 so'm")
  await expect(tile(page, 'Ikkinchi kassa qoldig‘i')).toHaveText(/qoldig‘i\s*0 so'm/)
  await page.goto('/daily-report')
  await expect(line('Uyga topshirishga qoldi')).toContainText("+200 000 so'm")
})

test("credit given after the day's sale is told on the day that pays for it", async ({ page, pharmacy, signIn }) => {
  await enterDay(pharmacy)
  const { id, client } = pharmacy.employee
  const debt = { client_name: 'Ali Valiyev', amount: 150_000, remaining_amount: 150_000, employee_id: id, created_by_employee_id: id }
  await client
    .from('client_debts')
    .insert({ ...debt, branch_id: pharmacy.branches[0] })
    .throwOnError()
  await signIn(page, pharmacy.manager, '/daily-report')
  await expect(page.getByText('Yo‘q', { exact: true })).toHaveCount(2)
  await page.goto(`/daily-report?date=${dayAfter(1)}`)
  await expect(page.getByText('Ali Valiyev')).toBeVisible()
})

test('a manager prints his own branch: without a printer, on one, and as a page when it does not answer', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await enterDay(pharmacy)
  const phone = await androidShell(page)
  await page.clock.install()
  await signIn(page, pharmacy.manager, `/daily-report?branch=${pharmacy.branches[1]}&date=2026-13-01`)
  const preview = page.getByRole('dialog', { name: "🧾 Chek ko'rinishi" })
  const print = preview.getByRole('button', { name: 'Chop etish' })
  await page.getByRole('button', { name: 'Pechat' }).tap()
  await expect(preview).toContainText("UYGA TOPSHIRISHGA QOLDI: +200 000 so'm")
  await print.tap()
  await page.getByRole('button', { name: 'Printerni ulash' }).tap()
  await page.getByRole('button', { name: 'Ulanish' }).tap()
  await print.tap()
  await expect(page.getByText('Chek Bluetooth printerga yuborildi')).toBeVisible()
  const [{ data }] = phone.callsOf('VolmiraPrinter.printRaw').slice(-1)
  expect(atob(data)).toMatch(/Filial: +Chilonzor\n/)

  phone.on('VolmiraPrinter.printRaw', () => new Promise(() => {}))
  await page.getByRole('button', { name: 'Pechat' }).tap()
  await print.tap()
  await expect(print).toBeDisabled()
  await page.clock.runFor(21_000)
  await expect(preview).toBeHidden()
  await expect(page.frameLocator('#qx-receipt-overlay iframe').getByText('XARAJATLAR:')).toBeVisible()
})

test('what could not be read is neither 0 nor printed', async ({ page, pharmacy, signIn }) => {
  await enterDay(pharmacy)
  await signIn(page, pharmacy.director)
  await page.route('**/rest/v1/expenses?*', (route) => route.fulfill({ status: 500, json: { message: 'down' } }))
  await page.route('**/rest/v1/notification_outbox?*', (route) => route.fulfill({ status: 500, json: { message: 'down' } }))
  await page.goto('/daily-report')
  await expect(page.getByText('Hisobotning bir qismi yuklanmadi')).toBeVisible()
  await expect(tile(page, 'Sof foyda')).toContainText('—')
  await expect(tile(page, 'Yalpi foyda')).toContainText("240 000 so'm")
  await expect(page.getByText('Bu kun uchun hali yuborilmagan')).toBeHidden()
  await expect(page.getByRole('button', { name: 'Pechat' })).toBeDisabled()

  await page.unrouteAll()
  await page.getByRole('button', { name: 'Qayta urinish' }).click()
  await expect(tile(page, 'Sof foyda')).toContainText("200 000 so'm")
  await expect(page.getByRole('button', { name: 'Pechat' })).toBeEnabled()

  await page.route('**/rest/v1/cash_ledger*', (route) => route.abort())
  await page.goto('/money-flow')
  await expect(tile(page, 'Jami kirim')).toContainText('—')
  await expect(page.getByText('Bu davrda pul harakati yo‘q')).toBeHidden()
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Qayta urinish' }).click()
  await expect(tile(page, 'Jami kirim')).toContainText("300 000 so'm")
  await page.getByRole('button', { name: 'Xarajat' }).click()
  await expect(page.getByText("−40 000 so'm")).toHaveCount(2)
})

test('past reports go out one by one, and one that fails does not stop the others', async ({ page, pharmacy, signIn }) => {
  const { director, branches } = pharmacy
  const days = [-1, -2, -3].map(dayAfter)
  const sales = days.map((sana) => ({ user_id: director.id, branch_id: branches[0], sana, naxt: 5000 }))
  await director.client.from('sales').insert(sales).throwOnError()
  await signIn(page, director)
  const sent: string[] = []
  await page.route('**/functions/v1/send-push', (route) => {
    const { sana } = route.request().postDataJSON()
    sent.push(sana)
    return sana === days[1] ? route.fulfill({ status: 500, json: {} }) : route.fallback()
  })
  await page.goto('/daily-report')
  await page.getByRole('button', { name: 'Eski hisobotlarni yuborish' }).click()
  await page.getByRole('button', { name: 'Oxirgi 7 kun' }).click()
  await page.getByRole('button', { name: 'Tanlanganlarni yuborish' }).click()
  await page.getByRole('button', { name: 'Ha, yuborish' }).click()
  await expect(page.getByText('1/3 yuborildi')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByText('2 ta yuborildi, 1 ta xato')).toBeVisible()
  await expect(page.getByText(`Xato: ${inUzbek(dayAfter(-2))}`)).toBeVisible()
  expect(sent).toEqual(days.toReversed())
})
