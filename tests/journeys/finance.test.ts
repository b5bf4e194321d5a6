import { dayAfter } from './days.ts'
import { cutNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { openAnalysis, playDay } from './steps.ts'

const today = dayAfter(0)

test.beforeEach(({ pharmacy }) => playDay(pharmacy))

test('the director sees what a day has earned, and no figure while a part of it cannot be read', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/finance-dashboard')
  await page.getByRole('button', { name: 'Bugun' }).tap()
  for (const figure of [
    /Jami aylanma.*1 250 000 so'm.*Oldingi davr yo'q/s,
    /Yalpi foyda.*208 333 so'm.*Ustama 20% → aylanmaning 16.7%/s,
    /Sof foyda.*108 333 so'm/s,
    /Marjinal.*8.7%/s,
  ]) {
    await expect(page.getByRole('button', { name: figure })).toBeVisible()
  }
  await expect(page.getByRole('listitem').filter({ hasText: 'Chilonzor' })).toContainText('Aylanma1 250 000')

  await page.route('**/rest/v1/expenses?*', (route) => route.fulfill({ status: 500, json: {} }))
  await page.getByRole('button', { name: 'Barcha filiallar', exact: true }).tap()
  await page.getByRole('checkbox', { name: 'Yunusobod' }).check()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: 'Qayta urinish' })).toBeVisible()
  await expect(page.getByText('Sof foyda')).toBeHidden()
  await page.unroute('**/rest/v1/expenses?*')
  await page.getByRole('button', { name: 'Qayta urinish' }).tap()
  await expect(page.getByRole('button', { name: /Jami aylanma.*0 so'm/s })).toBeVisible()
})

test('a manager sees the channels of his own branch, and none of the director’s pages', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.director
  await client.from('sales').insert({ user_id, branch_id: pharmacy.branches[1], sana: today, humo: 5_000_000 })
  await signIn(page, pharmacy.manager, '/payment-analytics/humo')
  await expect(page.getByRole('heading', { name: 'Humo kartasi — Moliyaviy analitika' })).toBeVisible()
  await expect(page.getByText("200 000 so'm").first()).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Filiallar ulushi' })).toBeVisible()
  await expect(page.getByText('100.0%', { exact: true })).toBeVisible()
  await expect(page.getByText('Yunusobod')).toBeHidden()
  await expect(page.getByText('Pul harakati xaritasi')).toBeHidden()

  await page.goto('/payment-analytics/naqd')
  await expect(page.getByText(/^Kutilgan/).locator('..')).toContainText("600 000 so'm")
  await page.goto('/finance-dashboard')
  await expect(page).toHaveURL(/\/manager$/)
})

test('the audit checks the books, and says when it could not', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director)
  await openAnalysis(page)
  const start = page.getByRole('button', { name: 'Audit boshlash' })
  await start.tap()
  await expect(page.getByRole('listitem').filter({ hasText: 'Savdosiz filiallar' })).toContainText('Yunusobod')
  await expect(page.getByText('0 xato')).toBeVisible()
  await cutNetwork(page)
  await start.tap()
  await expect(page.getByText('Audit xatosi')).toBeVisible()
  await expect(page.getByText('1 xato')).toBeVisible()
  await expect(page.getByText('Savdosiz filiallar')).toBeHidden()
})
