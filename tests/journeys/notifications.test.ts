import type { Page } from '@playwright/test'
import type { SignedIn } from '../../local-backend/testPeople.ts'
import { today } from './days.ts'
import { expect, test } from './fixtures.ts'

const row = (page: Page, title: string) => page.getByRole('listitem').filter({ hasText: title })
const unread = (page: Page, title: string) => row(page, title).getByRole('img', { name: "O'qilmagan" })

async function tell({ client }: SignedIn, recipient: SignedIn, title: string): Promise<string> {
  await client.from('notifications').insert({ user_id: recipient.id, title, type: 'info' }).throwOnError()
  const { data } = await recipient.client.from('notifications').select('id').eq('title', title).single().throwOnError()
  return data.id
}

test('the director reads the report of a day that has just been closed', async ({ page, backend, pharmacy, signIn }) => {
  const { director, manager, employee, branches } = pharmacy
  const own = { branch_id: branches[0], sana: today() }
  await manager.client
    .from('expenses')
    .insert({ ...own, miqdor: 400_000, turi: 'Transport', created_by: manager.id })
    .throwOnError()
  await signIn(page, director, '/bildirishnomalar')
  await expect(page.getByText("Bildirishnoma yo'q")).toBeVisible()
  await employee.client
    .from('sales')
    .insert({ ...own, user_id: employee.id, naxt: 1_000_000, uyga_pul: 300_000 })
    .throwOnError()

  await row(page, 'Kunlik hisobot — Chilonzor').getByRole('button').click()
  const card = (heading: string) => page.locator('.card').filter({ has: page.getByRole('heading', { name: heading, exact: true }) })
  await expect(page.locator('.card').filter({ hasText: 'Jami savdo aylanmasi' })).toContainText(/1\s300\s000 so'm/)
  await expect(card('Kirimlar').getByRole('listitem').filter({ hasText: 'Bank naxt' })).toContainText(/1\s000\s000 · 77%/)
  await expect(card('Chiqimlar')).toContainText(/Chiqimlar400\s000 so'm/)
  await expect(card('Ikkinchi kassa')).toContainText(/Uyga topshirishga qoldi−100\s000 so'm/)
  await page.getByRole('button', { name: 'Kunlik hisobotni ochish (printer)' }).click()
  await expect(page).toHaveURL(new RegExp(`/daily-report\\?branch=${branches[0]}&date=${today()}&_t=\\d+$`))
  await expect(page.getByRole('button', { name: 'Bildirishnomani qayta yuborish' })).toBeVisible()

  // Notifications from before the reports were part of them only have the link.
  await backend.database.owner.query('update notifications set data = null where user_id = $1', [director.id])
  await page.goBack()
  await expect(page.getByRole('button', { name: 'Jami savdo' })).toContainText(/1\s300\s000 so'm/)
  await expect(page.getByRole('button', { name: 'Filial' })).toContainText('Chilonzor')
  await expect(page.getByRole('button', { name: 'Kunlik hisobotni ochish', exact: true })).toBeVisible()
})

test('a message to a branch is sent once although its answer was lost, and the director sees who has read it', async ({
  page,
  browser,
  baseURL,
  pharmacy,
  signIn,
}) => {
  const employeesPage = await (await browser.newContext({ baseURL })).newPage()
  await signIn(employeesPage, pharmacy.employee)
  await expect(employeesPage).toHaveURL(/\/dashboard$/)
  await employeesPage.goto('/bildirishnomalar')
  await expect(employeesPage.getByText("Bildirishnoma yo'q")).toBeVisible()
  await expect(employeesPage.getByRole('tab')).toHaveCount(0)

  await signIn(page, pharmacy.director, '/bildirishnomalar')
  await page.getByRole('tab', { name: 'Xabar yuborish' }).click()
  await page.getByRole('button', { name: "Filial bo'yicha" }).click()
  await expect(page.getByText('Qabul qiluvchilar hisoblanmoqda…')).toBeVisible()
  await page.getByRole('button', { name: 'Chilonzor' }).click()
  await expect(page.getByText('2 ta xodimga yuboriladi (shundan 0 tasi')).toBeVisible()
  const send = page.getByRole('button', { name: 'Yuborish', exact: true })
  await page.getByLabel('Sarlavha').fill('   ')
  await page.getByLabel('Matn').fill('Ertaga 9:00 da')
  await expect(send).toBeDisabled()
  await page.getByLabel('Sarlavha').fill("Yig'ilish")
  await page.getByLabel('Havola').fill('/daily-report')
  await send.click()

  let isLost = false
  await page.route('**/functions/v1/send-push', async (route) => {
    if (isLost || route.request().postDataJSON().kind !== 'broadcast') return route.continue()
    isLost = true
    await route.fetch()
    await route.abort()
  })
  const question = page.getByRole('alertdialog', { name: 'Xabarni yuborasizmi?' })
  await question.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await question.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText('Yuborildi: 2 ta xodimga')).toBeVisible()
  await expect(page.getByText("0/2 o'qidi")).toHaveCount(1)

  await expect(employeesPage.getByText("1 ta o'qilmagan")).toBeVisible()
  await row(employeesPage, "Yig'ilish").getByRole('button').click()
  await expect(employeesPage.getByText('Ertaga 9:00 da')).toBeVisible()
  await expect(employeesPage.getByRole('button', { name: 'Kunlik hisobotni ochish' })).toHaveCount(0) // a page for leaders
  await expect(employeesPage.getByRole('button', { name: 'Bildirishnomalar' }).filter({ hasText: '1' })).toHaveCount(0)

  await employeesPage.getByRole('main').getByRole('button', { name: 'Bildirishnomalar' }).click()
  await expect(employeesPage.getByText("Hammasi o'qilgan")).toBeVisible()
  await employeesPage.goBack()
  await expect(employeesPage).toHaveURL(/\/dashboard$/)

  await page.getByRole('tab', { name: 'Kiruvchi' }).click()
  await page.getByRole('tab', { name: 'Yuborilgan' }).click()
  await page.getByRole('button', { name: /1\/2 o'qidi/ }).click()
  await expect(page.getByRole('listitem')).toContainText([/menejer.*O'qilmadi/, /xodim.*O'qildi/])
  await page.goBack()
  await expect(page.getByRole('button', { name: /1\/2 o'qidi/ })).toBeVisible()
})

test('nobody reads what was written to somebody else, not even the director', async ({ page, pharmacy, signIn }) => {
  const { director, manager, employee } = pharmacy
  const id = await tell(manager, employee, 'Faqat sizga')
  await signIn(page, director)
  for (const address of [id, '42']) {
    await page.goto(`/bildirishnomalar/${address}`)
    await expect(page.getByText('Bildirishnoma topilmadi')).toBeVisible()
  }
  const { data } = await employee.client.from('notifications').select('is_read').eq('id', id).single().throwOnError()
  expect(data.is_read).toBe(false)
})

test('a failure looks like one, and what came while the phone slept is read when it wakes', async ({ page, pharmacy, signIn }) => {
  const { manager, employee } = pharmacy
  await tell(manager, employee, 'Birinchi')
  await page.routeWebSocket(/realtime/, () => {})
  await signIn(page, employee)
  const list = '**/rest/v1/notifications?select=id%2Ctitle*'
  await page.route(list, (route) => route.abort())
  await page.goto('/bildirishnomalar')
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(page.getByText("Hammasi o'qilgan")).toHaveCount(0)
  await page.unroute(list)
  await page.getByRole('button', { name: 'Qayta urinish' }).click()
  await expect(unread(page, 'Birinchi')).toBeVisible()

  await tell(manager, employee, 'Ikkinchi')
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect(unread(page, 'Ikkinchi')).toBeVisible()

  const marking = '**/rest/v1/notifications?user_id*'
  await page.route(marking, (route) => (route.request().method() === 'PATCH' ? route.abort() : route.continue()))
  const markAll = page.getByRole('button', { name: "Hammasi o'qildi" })
  await markAll.click()
  await expect(page.getByText("2 ta o'qilmagan")).toBeVisible()
  await page.unroute(marking)
  await markAll.click()
  await expect(page.getByText("Hammasi o'qilgan")).toBeVisible()
  await expect(markAll).toBeDisabled()
  await expect
    .poll(async () => (await employee.client.from('notifications').select('id').eq('user_id', employee.id).eq('is_read', false)).data)
    .toEqual([])
})
