import type { Page } from '@playwright/test'
import type { SignedIn } from '../../local-backend/testPeople.ts'
import { inUzbek, today } from './days.ts'
import { countStored, cutNetwork, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { amount, bankCash, fillSignIn, saveSale, tapSignOut } from './steps.ts'

const offlineSaved = 'Offline saqlandi — internet qaytganda sinxronlanadi'

async function openSales(page: Page) {
  await page.goto('/sales')
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
}

async function enterReturn(page: Page, summa: string) {
  await page.getByRole('button', { name: 'Qaytarib olingan tovar' }).click()
  await amount(page, 'Qaytarilgan summa').fill(summa)
}

test('a refused sale is told to its author alone, through a restart and a sign-out, until he closes it', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee)
  await openSales(page)
  await cutNetwork(page)
  await amount(page, bankCash).fill('500000')
  await amount(page, 'Ikkinchi kassa').fill('90000')
  await saveSale(page)
  await expect(page.getByText("Sizda 90 000 so'm qoldi")).toBeVisible()
  const { branches, director } = pharmacy
  await director.client.from('sales').insert({ user_id: director.id, branch_id: branches[0], sana: today(), humo: 1 }).throwOnError()

  await restoreNetwork(page)
  const notice = page.getByRole('note').filter({ hasText: 'savdo allaqachon kiritilgan' })
  await expect(notice).toContainText(`Chilonzor, ${inUzbek(today())}: telefonda kiritilgan 590 000 so'm yozilmadi. Direktorga ayting.`)
  await expect(page.getByText("Sizda 0 so'm qoldi")).toBeVisible()
  await page.reload()
  await expect(notice).toBeVisible()

  await tapSignOut(page)
  await fillSignIn(page, pharmacy.code, 'menejer')
  await expect(page).toHaveURL('/manager')
  await expect(page.getByRole('img', { name: "Barcha ma'lumotlar saqlandi" })).toBeVisible()
  await expect(notice).toBeHidden()
  await tapSignOut(page)
  await fillSignIn(page, pharmacy.code, 'xodim')
  await expect(notice).toBeVisible()
  await page.goto('/chat')
  await page.getByRole('button', { name: 'Umumiy suhbat' }).click()
  await expect(page.getByPlaceholder('Xabar yozing...')).toBeVisible()
  await notice.getByRole('button', { name: 'Yopish' }).click()
  await expect(notice).toBeHidden()
  expect(await countStored(page, 'offline_queue')).toBe(0)
})

test('of two phones that enter one day without a network, the later one learns that its sale was not written', async ({
  page,
  context,
  browser,
  pharmacy,
  signIn,
}) => {
  async function enter(phone: Page, person: SignedIn, sum: string) {
    await signIn(phone, person)
    await openSales(phone)
    await cutNetwork(phone)
    await amount(phone, bankCash).fill(sum)
    await enterReturn(phone, '60000')
    await saveSale(phone)
    await expect(phone.getByText(offlineSaved)).toBeVisible()
  }
  const otherPhone = await browser.newPage()
  await enter(otherPhone, pharmacy.employee, '1000000')
  await enter(page, pharmacy.manager, '1200000')
  const { client } = pharmacy.director
  const returns = async () => (await client.from('customer_returns').select('summa, sana')).data
  const ofToday = { summa: 60_000, sana: today() }
  await restoreNetwork(otherPhone)
  await expect.poll(returns).toEqual([ofToday])
  await otherPhone.close()

  await page.close()
  const reopened = await context.newPage()
  await reopened.goto('/')
  await restoreNetwork(reopened)
  const notice = reopened.getByRole('note').filter({ hasText: 'Ushbu filial va sana uchun savdo allaqachon kiritilgan' })
  const told = `${inUzbek(today())}: telefonda kiritilgan 1 200 000 so'm`
  await expect(notice).toContainText(`${told} va 60 000 so'm qaytarish yozilmadi. Savdoni tekshiring.`)
  expect((await client.from('sales').select('naxt')).data).toEqual([{ naxt: 1_000_000 }])
  expect(await returns()).toEqual([ofToday])

  await notice.getByRole('button', { name: 'Qaytarishni yozish' }).click()
  await expect(notice).toContainText(`${told} yozilmadi. Savdoni tekshiring.`)
  expect(await returns()).toEqual([ofToday, ofToday])
})

test('a sale and its return are stored once although the page closes before the answer comes', async ({
  page,
  context,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.employee)
  await openSales(page)
  await amount(page, bankCash).fill('1000000')
  await amount(page, 'Ikkinchi kassa').fill('300000')
  await enterReturn(page, '60000')
  await expect(page.getByText('Avto-saqlandi', { exact: true })).toBeVisible()
  const arrived = new Promise<void>((resolve) => {
    void page.route('**/rest/v1/sales?*', async (route) => {
      if (route.request().method() !== 'POST') return route.fallback()
      await route.fetch()
      resolve()
    })
  })
  await saveSale(page)
  await arrived
  await expect(page.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
  await page.close()

  const reopened = await context.newPage()
  await reopened.goto('/sales')
  await expect(reopened.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
  await expect(reopened.getByText('Yuborilmagan savdo bilan')).toBeHidden()
  await expect(reopened.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
  await expect(reopened.getByText("Saqlanmagan ma'lumot topildi")).toBeHidden()
  const { client } = pharmacy.director
  expect((await client.from('sales').select('naxt')).data).toEqual([{ naxt: 1_000_000 }])
  expect((await client.from('customer_returns').select('summa, sana')).data).toEqual([{ summa: 60_000, sana: today() }])
})

test('a proxy that fails after the sale was stored changes nothing', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.employee)
  await openSales(page)
  await amount(page, 'Ikkinchi kassa').fill('300000')
  await enterReturn(page, '60000')
  let failures = 1
  await page.route('**/rest/v1/sales?*', async (route) => {
    if (route.request().method() !== 'POST' || failures-- <= 0) return route.fallback()
    await route.fetch()
    await route.fulfill({ status: 502, contentType: 'text/html', body: '<h1>Bad Gateway</h1>' })
  })
  await saveSale(page)
  await expect(page.getByText(offlineSaved)).toBeVisible()
  await expect(page.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
  await expect(page.getByText('Yuborilmagan savdo bilan')).toBeHidden()
  await expect(page.getByText("Sizda 240 000 so'm qoldi")).toBeVisible()
  const { client } = pharmacy.director
  expect((await client.from('sales').select('uyga_pul')).data).toEqual([{ uyga_pul: 300_000 }])
  expect((await client.from('customer_returns').select('summa')).data).toEqual([{ summa: 60_000 }])
})
