import { tashkentDate } from '../../src/core/tashkent.ts'
import { expect, test } from './fixtures.ts'
import { openAnalysis } from './steps.ts'

test('the director sees what expired, who has not entered a month, and a failed read as a failure', async ({ page, pharmacy, signIn }) => {
  const [branch_id] = pharmacy.branches
  const year = Number(tashkentDate(Date.now()).slice(0, 4))
  const entered = [
    { branch_id, year, month: 1, amount: 3_000_000 },
    { branch_id, year: year - 1, month: 12, amount: 500_000 },
  ]
  await pharmacy.director.client.from('expired_products').insert(entered).throwOnError()
  await signIn(page, pharmacy.director)
  await openAnalysis(page)
  const losses = page.locator('.card', { has: page.getByRole('heading', { name: "Muddati o'tgan tovar" }) })
  await expect(losses.getByText('1 ta yozuv')).toBeVisible()
  await expect(losses.getByText("To'ldirilmagan oylar bor")).toBeVisible()
  await expect(losses.getByRole('note')).toContainText('Yunusobod:Yan')
  await expect(losses.getByText('100.0%')).toBeVisible()

  await losses.getByLabel('Yil').click()
  await page.getByRole('option', { name: 'Barcha yillar' }).click()
  await expect(losses.getByText('2 ta yozuv')).toBeVisible()
  await expect(losses.getByRole('note')).toBeHidden()

  await page.route('**/rest/v1/expired_products*', (route) => route.abort())
  await page.reload()
  await openAnalysis(page)
  await expect(losses.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(losses.getByText("yozuv yo'q")).toBeHidden()
})
