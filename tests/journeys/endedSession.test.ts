import { cutNetwork, expireToken, restoreNetwork, spoilToken } from './device.ts'
import { expect, test } from './fixtures.ts'
import { amount, bankCash, fillSignIn, follow, saveSale, tapSignOut } from './steps.ts'

const isOver = 'Sessiya tugadi. Qaytadan kiring.'

test('a phone whose clock is late stores a sale after its token has run out', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await spoilToken(page)
  await amount(page, bankCash).fill('700000')
  await saveSale(page)
  await expect(page.getByText("🎉 Savdo ma'lumotlari saqlandi")).toBeVisible()
  await expect(page.getByText('Xatolik')).toBeHidden()
  expect((await pharmacy.director.client.from('sales').select('naxt')).data).toEqual([{ naxt: 700_000 }])
})

test('a sale outlives the session that turns out to be over when it is saved', async ({ page, pharmacy, signIn, backend }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await page.route('**/rest/v1/sales?*', async (route) => {
    if (route.request().method() === 'POST') await backend.accounts.endSessions(pharmacy.employee.id)
    await route.continue()
  })
  await amount(page, bankCash).fill('500000')
  await saveSale(page)
  await expect(page.getByText(isOver)).toBeVisible()

  await page.unroute('**/rest/v1/sales?*')
  await fillSignIn(page, pharmacy.code, 'xodim')
  await expect(page).toHaveURL('/dashboard')
  await expect(page.getByText(isOver)).toBeHidden()
  const storedSales = async () => (await pharmacy.director.client.from('sales').select('naxt')).data
  await expect.poll(storedSales).toEqual([{ naxt: 500_000 }])
})

test('on a shared phone a waiting sale is nobody’s business but its author’s', async ({ page, pharmacy, signIn, backend }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await cutNetwork(page)
  await amount(page, 'Ikkinchi kassa').fill('900000')
  await saveSale(page)
  await expect(page.getByRole('img', { name: 'Internet yo‘q — 1 ta yozuv qurilmada saqlandi' })).toBeVisible()
  await backend.accounts.endSessions(pharmacy.employee.id) // he has changed his password on another phone
  await expireToken(page)
  await restoreNetwork(page)
  await expect(page.getByText(isOver)).toBeVisible()
  await expect(page.getByText('Telefonda yuborilmagan yozuvlar bor: egasi kirganda yuboriladi.')).toBeVisible()

  await fillSignIn(page, pharmacy.code, 'menejer')
  await expect(page).toHaveURL('/manager')
  await expect(page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })).toBeVisible()
  await page.goto('/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await tapSignOut(page)
  await expect(page).toHaveURL('/login')
  await expect(page.getByText(isOver)).toBeHidden()

  await fillSignIn(page, pharmacy.code, 'xodim')
  const storedSales = async () => (await pharmacy.director.client.from('sales').select('uyga_pul, user_id')).data
  await expect.poll(storedSales).toEqual([{ uyga_pul: 900_000, user_id: pharmacy.employee.id }])
})

test('a session that is renewed late leaves nothing unread and nothing unsent', async ({ page, pharmacy, signIn }) => {
  test.setTimeout(60_000)
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await cutNetwork(page)
  await amount(page, bankCash).fill('800000')
  await saveSale(page)
  await expect(page.getByText('Offline saqlandi')).toBeVisible()
  await expireToken(page)
  let renew = () => {}
  const isRenewing = new Promise<void>((resolve) => (renew = resolve))
  await page.route('**/auth/v1/token*', (route) => isRenewing.then(() => route.fallback()))
  await restoreNetwork(page)
  await follow(page, '/dashboard')
  const failed = page.getByText("Ma'lumot yuklanmadi")
  await expect(failed.first()).toBeVisible({ timeout: 20_000 }) // three attempts, and the first waits long for the session
  renew()
  await expect(failed).toHaveCount(0)
  await expect.poll(async () => (await pharmacy.director.client.from('sales').select('naxt')).data).toEqual([{ naxt: 800_000 }])
})

test('an application that is closed while it signs out does not open the account again', async ({ page, context, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee)
  await expect(page).toHaveURL('/dashboard')
  await context.route('**/auth/v1/**', () => {}) // a network that answers nothing
  await tapSignOut(page)
  await expect(page.getByRole('status', { name: 'Yuklanmoqda' })).toBeVisible()
  await page.close()

  const reopened = await context.newPage()
  await reopened.goto('/')
  await expect(reopened).toHaveURL('/login')
  await expect(reopened.getByText(isOver)).toBeHidden()
})

test('who signs out with a sale on the phone is out as soon as it is sent', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  const requests = /\/(auth|rest)\/v1\//
  await page.route(requests, (route) => route.abort()) // and the phone takes its network for a live one
  await amount(page, bankCash).fill('300000')
  await saveSale(page)
  await expect(page.getByText('Offline saqlandi')).toBeVisible() // it would stay under a mouse that had come first, above the menu
  await tapSignOut(page)
  await expect(page.getByRole('dialog', { name: '1 ta yozuv hali yuborilmadi' })).toBeVisible()
  await page.unroute(requests)
  await expect(page).toHaveURL('/login', { timeout: 15_000 })
  expect((await pharmacy.director.client.from('sales').select('naxt')).data).toEqual([{ naxt: 300_000 }])
})

test('what a frozen employee has on his phone is kept, and arrives as soon as he is back', async ({ page, pharmacy, signIn }) => {
  const { director, employee } = pharmacy
  const setStatus = (_new_status: string) =>
    director.client.rpc('set_employee_status', { _target_user_id: employee.id, _new_status, _reason: 'Kassa tekshiruvi' }).throwOnError()
  await signIn(page, employee, '/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await cutNetwork(page)
  await amount(page, bankCash).fill('300000')
  await saveSale(page)
  await setStatus('frozen')
  await restoreNetwork(page)
  await expect(page.getByText('1 ta yozuv hali yuborilmadi. Telefonda saqlanib turadi')).toBeVisible()
  await page.waitForTimeout(4000) // the phone asks why it was refused: who is back by then waits for its next try, some minutes
  await setStatus('active')
  await expect.poll(async () => (await director.client.from('sales').select('naxt')).data).toEqual([{ naxt: 300_000 }])
  await expect(page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })).toBeVisible()
})
