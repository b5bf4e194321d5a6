import { countStored, cutNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

test('the director gives a manager the right to pay distributors, and a failed read offers nothing to save', async ({
  page,
  pharmacy,
  openPiece,
}) => {
  const save = page.getByRole('button', { name: 'Saqlash' })
  await openPiece(page, pharmacy.director, 'PaymentPermissionsPanel')
  await page.getByRole('switch', { name: "Distribyutorga to'lov qilish" }).check()
  await save.tap()
  await expect(page.getByText("Kamida bitta to'lov manbasi yoqilishi kerak")).toBeVisible()
  await page.getByRole('switch', { name: 'Ikkinchi kassa' }).check()
  await page.getByRole('radio', { name: 'Tanlangan filiallar' }).check()
  await save.tap()
  await expect(page.getByText('Kamida bitta filial belgilanishi kerak')).toBeVisible()
  await page.getByRole('checkbox', { name: 'Yunusobod' }).check()
  await save.tap()
  await expect(page.getByText("To'lov huquqlari muvaffaqiyatli yangilandi")).toBeVisible()
  await expect(page.getByText('Manbalar: uyga')).toBeVisible()
  await expect(page.getByText('Filiallar: Yunusobod')).toBeVisible()

  await page.reload()
  await expect(page.getByRole('checkbox', { name: 'Yunusobod' })).toBeChecked()
  await page.route('**/user_permissions?*', (route) => route.abort())
  await page.reload()
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(save).toBeHidden()
})

test('money can be taken from a branch or from the director, also without a network', async ({ page, pharmacy, openPiece }) => {
  await openPiece(page, pharmacy.manager, 'SourceBranchSelect')
  const source = page.getByLabel('Filial / manba *')
  await source.tap()
  await expect(page.getByRole('option')).toHaveText(['Chilonzor', 'Yunusobod', 'Direktordan'])
  await page.getByRole('option', { name: 'Direktordan' }).tap()
  await expect(page.getByRole('status')).toHaveText('director')

  await expect.poll(() => countStored(page, 'offline_snapshots')).toBe(1) // the device has kept the branches
  await cutNetwork(page)
  await page.reload()
  await source.tap()
  await page.getByRole('option', { name: 'Yunusobod' }).tap()
  await expect(page.getByRole('status')).toHaveText('branch')
})
