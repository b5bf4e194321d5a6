import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

const loansOf = async ({ director }: Pharmacy) => (await director.client.from('employee_loans').select('miqdor, qoldiq, status')).data
const noticesTo = async ({ client, id }: Pharmacy['employee'], type: string) =>
  (await client.from('notifications').select('title, message').eq('user_id', id).eq('type', type)).data ?? []

async function secondCash({ director, branches }: Pharmacy) {
  const { data } = await director.client.from('cash_ledger_balances').select('current_balance').eq('branch_id', branches[0]).single()
  return data?.current_balance
}

async function fillInRequest(page: Page, amount: string) {
  await page.getByRole('button', { name: "Yangi so'rov" }).click()
  const dialog = page.getByRole('dialog', { name: "Yangi so'rov yuborish" })
  await dialog.getByPlaceholder("Miqdor (so'm)").fill(amount)
  await dialog.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText('❌ Sanani tanlang')).toBeVisible()
  await dialog.getByRole('button', { name: 'Kunlar' }).click()
  await page.getByRole('button', { name: /^Bugun, / }).click()
  await page.keyboard.press('Escape') // one day is enough
  return dialog
}

test('money that two people approve is lent once, and the employee reads who gave it', async ({ page, browser, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/requests')
  const dialog = await fillInRequest(page, '1500000')
  await dialog.getByRole('button', { name: 'Yuborish' }).dblclick()
  await expect(page.getByText('✅ So‘rov yuborildi')).toBeVisible()
  await expect(page.getByText(/1\s500\s000 so'm/)).toBeVisible()
  await expect(page.getByRole('button', { name: 'Qabul qilish' })).toBeHidden()

  // The director's page hears of nothing that happens from now on.
  const directorsPage = await browser.newPage()
  await directorsPage.routeWebSocket(/realtime/, () => {})
  await signIn(directorsPage, pharmacy.director, '/requests')
  await expect(directorsPage.getByRole('button', { name: 'Qabul qilish' })).toBeVisible()

  const managersPage = await browser.newPage()
  await signIn(managersPage, pharmacy.manager, '/requests')
  await expect(managersPage.getByText("Diqqat: kassa qoldig'i minusga o'tadi (hozir: 0 so'm). To'lov qilish mumkin.")).toBeVisible()
  await managersPage.getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(managersPage.getByText('Qabul qilindi ✅')).toBeVisible()
  await expect(page.getByText('Tasdiqlandi', { exact: true })).toBeVisible()

  await directorsPage.getByRole('button', { name: 'Qabul qilish' }).click()
  await expect(directorsPage.getByText("So'rov allaqachon ko'rib chiqilgan")).toBeVisible()
  await expect(directorsPage.getByRole('button', { name: 'Qabul qilish' })).toBeHidden()
  expect(await loansOf(pharmacy)).toEqual([{ miqdor: 1_500_000, qoldiq: 1_500_000, status: 'active' }])
  expect(await secondCash(pharmacy)).toBe(-1_500_000)
  const notices = await noticesTo(pharmacy.employee, 'request')
  expect(notices.map(({ message }) => message)).toEqual([expect.stringMatching(/ 1\s500\s000 so'm berildi\.$/)])
  await directorsPage.close()
  await managersPage.close()
})

test('a request without a network stays in its form, and is filed once with the network back', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/requests')
  const dialog = await fillInRequest(page, '200000')
  await cutNetwork(page)
  await dialog.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText('❌ Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await expect(dialog.getByPlaceholder("Miqdor (so'm)")).toHaveValue('200,000')
  await restoreNetwork(page)

  // This time it arrives, and the answer gets lost.
  await loseAnswer(page, 'sorovlar')
  const lost = page.waitForEvent('requestfailed', (request) => request.url().includes('sorovlar'))
  await dialog.getByRole('button', { name: 'Yuborish' }).click()
  await lost
  // The message of the first attempt may still be fading.
  await expect(page.getByText('❌ Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toHaveCount(1)
  await page.unrouteAll()
  await dialog.getByPlaceholder("Miqdor (so'm)").fill('250000')
  await dialog.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText("Avval yuborilgan yozuv saqlangan: Pul so'rovi, 200 000 so'm")).toBeVisible()
  const { data } = await pharmacy.director.client.from('requests').select('amount, request_type, title')
  expect(data).toEqual([{ amount: 200_000, request_type: 'money', title: "Pul so'rovi" }])
})

test('a rejection asks for its reason; who cancels has decided nothing', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.employee
  const days = { sana_boshlanish: '2026-12-31', sana_tugash: '2026-12-31' }
  await client
    .from('sorovlar')
    .insert({ id: crypto.randomUUID(), user_id, turi: 'boshqa', sarlavha: 'Yangi xalat', status: 'pending', ...days })
  await signIn(page, pharmacy.manager, '/requests')
  const dialog = page.getByRole('dialog', { name: 'Rad etish' })
  await page.getByRole('button', { name: 'Rad etish' }).click()
  await dialog.getByRole('button', { name: 'Bekor qilish' }).click()
  await expect(dialog).toBeHidden()
  await page.getByRole('button', { name: 'Rad etish' }).click()
  await dialog.getByRole('button', { name: 'Rad etish' }).click()
  await expect(page.getByText('Rad etildi ❌')).toBeVisible()
  const { data } = await client.from('requests').select('status, rejection_reason')
  expect(data).toEqual([{ status: 'rejected', rejection_reason: null }])
})

test('what a colleague decides above brings no other request under the finger', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.employee
  const request = { user_id, turi: 'boshqa', status: 'pending', sana_boshlanish: '2026-12-31', sana_tugash: '2026-12-31' }
  await client.from('sorovlar').insert(['Yangi xalat', 'Yangi stul'].map((sarlavha) => ({ ...request, sarlavha })))
  await signIn(page, pharmacy.director, '/requests')
  await expect(page.getByRole('button', { name: 'Qabul qilish' })).toHaveCount(2)
  await expect(page.locator('.resting')).toHaveCount(0)
  const { client: colleague, id: decided_by } = pharmacy.manager
  await colleague.from('requests').update({ status: 'rejected', decided_by }).eq('title', 'Yangi stul').throwOnError()
  await page.waitForSelector('.resting')
})

test('a manager asks for days off, and reads why the director says no', async ({ page, browser, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/leave')
  await page.getByRole('button', { name: "Yangi so'rov" }).click()
  const dialog = page.getByRole('dialog', { name: "Yangi dam olish so'rovi" })
  for (const field of [/Boshlanish sanasi/, /Tugash sanasi/]) {
    await dialog.getByLabel(field).click()
    const today = page.getByRole('button', { name: /^Bugun, / })
    await today.click()
    await expect(today).toHaveCount(0) // the calendar has closed
  }
  await dialog.getByRole('button', { name: 'Yuborish' }).click()
  await expect(page.getByText("Dam olish so'rovi yuborildi")).toBeVisible()
  await expect(page.getByText('Faqat Direktor qaror qabul qiladi.')).toBeVisible()
  expect(await noticesTo(pharmacy.director, 'leave_request')).toHaveLength(1)

  const directorsPage = await browser.newPage()
  await signIn(directorsPage, pharmacy.director, '/leave')
  const note = directorsPage.getByPlaceholder('Direktor izohi (rad etish uchun majburiy)')
  const reject = directorsPage.getByRole('button', { name: 'Rad etish' })
  await note.fill('yo')
  await reject.click()
  await expect(directorsPage.getByText('Izoh talab qilinadi')).toBeVisible()
  await note.fill('Band')
  await reject.click()
  await expect(directorsPage.getByText('Rad etildi', { exact: true })).toBeVisible()
  await directorsPage.close()

  await page.getByRole('tab', { name: "Mening so'rovlarim" }).click()
  const own = page.getByRole('tabpanel')
  await expect(own.getByText('Rad etilgan')).toBeVisible()
  await expect(own.getByText('Band', { exact: true })).toBeVisible()
  const [decision] = await noticesTo(pharmacy.manager, 'leave_decision')
  expect(decision?.message).toMatch(/\nSabab: Band$/)
})

test('leave that was rejected by itself a moment ago is not announced as granted', async ({ page, backend, pharmacy, signIn }) => {
  const { client, id } = pharmacy.manager
  await client.from('leave_requests').insert({ user_id: id, boshlanish_sana: '2026-12-31', tugash_sana: '2026-12-31' })
  await page.routeWebSocket(/realtime/, () => {})
  await signIn(page, pharmacy.director, '/leave')
  await expect(page.getByRole('button', { name: 'Tasdiqlash' })).toBeVisible()
  await backend.database.owner.query("update leave_requests set status = 'auto_rejected' where user_id = $1", [id])
  await page.getByRole('button', { name: 'Tasdiqlash' }).click()
  await expect(page.getByText("So'rov allaqachon ko'rib chiqilgan")).toBeVisible()
  await expect(page.getByText("Kutilayotgan so'rovlar yo'q")).toBeVisible()
  expect(await noticesTo(pharmacy.manager, 'leave_decision')).toEqual([])
})
