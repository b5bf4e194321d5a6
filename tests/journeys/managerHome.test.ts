import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { cutNetwork, restoreNetwork, turnAway } from './device.ts'
import { expect, test } from './fixtures.ts'
import { playDay } from './steps.ts'

const card = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title}\\s.+`) })
const requests = (page: Page) => page.locator('section', { has: page.getByRole('heading', { name: "Yangi so'rovlar" }) })

async function ask({ employee: { client, id: user_id } }: Pharmacy, sarlavha: string, miqdor: number) {
  const days = { sana_boshlanish: '2026-12-31', sana_tugash: '2026-12-31' }
  const request = { id: crypto.randomUUID(), user_id, turi: 'pul', sarlavha, miqdor, status: 'pending', ...days }
  await client.from('sorovlar').insert(request).throwOnError()
}

test('a manager follows the day of his branch, and sees what a figure is made of', async ({ page, pharmacy, signIn }) => {
  // She helps out at the other branch.
  const { client, id: user_id } = pharmacy.employee
  await client.from('attendance').insert({ user_id, branch_id: pharmacy.branches[1] }).throwOnError()
  await signIn(page, pharmacy.manager)
  await expect(card(page, 'Jami savdo')).toContainText("0 so'm")
  await playDay(pharmacy)
  for (const [title, figure] of [
    ['Jami savdo', '1 250 000'],
    ['Daromad', '1 050 000'],
    ['Xarajatlar', '100 000'],
    ['Sof foyda', '108 333'],
    ['Davomat', '1 / 2'],
  ] as const) {
    await expect(card(page, title)).toContainText(figure)
  }
  await card(page, 'Jami savdo').tap()
  await expect(page.locator('section', { has: page.getByRole('heading', { name: "So'nggi yozuvlar" }) })).toContainText('1 000 000')
  await card(page, 'Xarajatlar').tap()
  await expect(page.getByText('Kommunal (1)')).toBeVisible()
  await expect(page.getByText('Transport (1)')).toBeVisible()
  // The card above shrinks, and the tap still opens the one that it was meant for.
  await card(page, 'Sof foyda').tap()
  await expect(page.getByText('Kommunal (1)')).toBeHidden()
  // 108 333 of 1 250 000, as the card says.
  await expect(page.getByText('Marjinallik 8.7%')).toBeVisible()
  await page.getByRole('heading', { name: 'Menejer reytingi (joriy oy)' }).tap()
  await expect(page.getByText('Marjinallik')).toBeHidden()

  // On a small phone the whole calendar is in sight too.
  await page.setViewportSize({ width: 360, height: 640 })
  await page.getByRole('button', { name: 'Sana' }).tap()
  await expect(page.getByRole('gridcell').last()).toBeInViewport({ ratio: 1 })
})

test('a figure that could not be read is none, and the last ones stand there without a network', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  await page.route('**/rest/v1/motivation_payouts?*', (route) => route.fulfill({ status: 500, json: {} }))
  await signIn(page, pharmacy.manager)
  await expect(card(page, 'Jami savdo')).toContainText('—')
  await page.unroute('**/rest/v1/motivation_payouts?*')
  await page.getByRole('button', { name: 'Qayta urinish' }).first().tap()
  await expect(card(page, 'Jami savdo')).toContainText('1 250 000')
  await turnAway(page)
  await cutNetwork(page)
  await page.reload()
  await expect(card(page, 'Jami savdo')).toContainText('1 250 000')
})

test('what counts for today and for this month does not outlive them, also without a network', async ({ page, pharmacy, signIn }) => {
  await page.clock.install()
  await signIn(page, pharmacy.manager)
  const rating = page.locator('section', { has: page.getByRole('heading', { name: 'Menejer reytingi (joriy oy)' }) })
  await expect(rating).toContainText(/\d ball/)
  await expect(card(page, 'Jami savdo')).toContainText("0 so'm")
  await cutNetwork(page)
  await page.clock.fastForward(32 * 24 * 3600_000)
  await expect(card(page, 'Jami savdo')).not.toContainText("0 so'm")
  await expect(rating).not.toContainText(/\d ball/)
})

test('money is lent from the home, once, and not at all without a network', async ({ page, pharmacy, signIn }) => {
  await ask(pharmacy, 'Avans', 500_000)
  await signIn(page, pharmacy.manager)
  await expect(requests(page)).toContainText("500 000 so'm")
  await cutNetwork(page)
  await requests(page).getByRole('button', { name: 'Qabul' }).tap()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await expect(requests(page)).toContainText('Avans')
  await restoreNetwork(page)

  await requests(page).getByRole('button', { name: 'Qabul' }).tap()
  await expect(page.getByText('Qabul qilindi ✅')).toBeVisible()
  await expect(requests(page)).toBeHidden()
  const { data } = await pharmacy.director.client.from('employee_loans').select('miqdor, qoldiq, status')
  expect(data).toEqual([{ miqdor: 500_000, qoldiq: 500_000, status: 'active' }])
})

test('who rejects may say why, and a request that has just come cannot be hit by a finger on its way', async ({
  page,
  pharmacy,
  signIn,
}) => {
  await ask(pharmacy, 'Avans', 500_000)
  await signIn(page, pharmacy.manager)
  const reject = requests(page).getByRole('button', { name: 'Rad' })
  await reject.tap()
  const dialog = page.getByRole('dialog', { name: 'Rad etish' })
  await dialog.getByRole('button', { name: 'Bekor qilish' }).tap()
  await expect(dialog).toBeHidden()
  await expect(requests(page)).toContainText('Avans')

  await reject.focus()
  await ask(pharmacy, 'Bozorlik', 700_000)
  await page.waitForFunction(() => document.body.textContent.includes('Bozorlik'), null, { polling: 10 })
  const resting = requests(page).locator('.resting button')
  expect(await resting.count()).toBe(4)
  await expect(resting).toHaveCount(0)
  await expect(reject.last()).toBeFocused()

  await reject.first().tap()
  await dialog.getByLabel("Rad etish sababini kiriting (xodimga ko'rinadi):").fill('Kassa bo‘sh')
  await dialog.getByRole('button', { name: 'Rad etish' }).tap()
  await expect(page.getByText('Rad etildi ❌')).toBeVisible()
  await expect(requests(page)).not.toContainText('Bozorlik')
  await expect(requests(page)).toContainText('Avans')
  const { data } = await pharmacy.director.client.from('requests').select('title, rejection_reason').eq('status', 'rejected')
  expect(data).toEqual([{ title: 'Bozorlik', rejection_reason: 'Kassa bo‘sh' }])
})
