import { expect, test } from './fixtures.ts'

test('the director sees what expired, who has not entered a month, and a failed read as a failure', async ({
  page,
  pharmacy,
  openPiece,
}) => {
  const [branch_id] = pharmacy.branches
  const year = new Date().getFullYear()
  const losses = [
    { branch_id, year, month: 1, amount: 3_000_000 },
    { branch_id, year: year - 1, month: 12, amount: 500_000 },
  ]
  await pharmacy.director.client.from('expired_products').insert(losses).throwOnError()
  await openPiece(page, pharmacy.director, 'ExpiredProductsAnalytics')
  await expect(page.getByText('1 ta yozuv')).toBeVisible()
  await expect(page.getByText("To'ldirilmagan oylar bor")).toBeVisible()
  await expect(page.getByRole('note')).toContainText('Yunusobod:Yan')
  await expect(page.getByText('100.0%')).toBeVisible()

  await page.getByLabel('Yil').click()
  await page.getByRole('option', { name: 'Barcha yillar' }).click()
  await expect(page.getByText('2 ta yozuv')).toBeVisible()
  await expect(page.getByRole('note')).toBeHidden()

  await page.route('**/rest/v1/expired_products*', (route) => route.abort())
  await page.reload()
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible({ timeout: 15_000 })
  await expect(page.getByText("yozuv yo'q")).toBeHidden()
})
