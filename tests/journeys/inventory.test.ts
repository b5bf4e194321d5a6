import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'
import { pressInRow } from './steps.ts'

test('a manager adds a product once, also when the answer gets lost; the director corrects the list', async ({
  page,
  browser,
  baseURL,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.manager, '/inventory')
  await expect(page.getByText('Mahsulot topilmadi')).toBeVisible()
  await page.getByRole('button', { name: "Qo'shish" }).click()
  const dialog = page.getByRole('dialog')
  const add = dialog.getByRole('button', { name: "Qo'shish" })
  await dialog.getByLabel('Mahsulot nomi').fill(' Aspirin 500mg ')
  await add.click()
  await expect(page.getByText("Miqdor musbat bo'lishi kerak")).toBeVisible()
  await page.getByLabel('Miqdor').fill('3')
  await page.getByLabel('Narx').fill('12500')
  await expect(dialog.getByText('Jami: 37 500')).toBeVisible()

  await loseAnswer(page, 'inventory')
  await add.click()
  await expect(page.getByText('Xatolik: Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.unrouteAll()
  await page.getByLabel('Narx').fill('13000')
  await add.click()
  await expect(page.getByText("Avval yuborilgan yozuv saqlangan: Aspirin 500mg, 3 × 12 500 so'm")).toBeVisible()
  await expect(page.getByText('Mahsulotlar (1)')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Tahrirlash' })).toHaveCount(0)
  const { data: stored } = await pharmacy.director.client.from('inventory').select('product_name, total, branch_id, created_by')
  expect(stored).toEqual([
    { product_name: 'Aspirin 500mg', total: 37_500, branch_id: pharmacy.branches[0], created_by: pharmacy.manager.id },
  ])

  const directorsPage = await (await browser.newContext({ baseURL })).newPage()
  await signIn(directorsPage, pharmacy.director, '/inventory')
  const press = (name: string) => directorsPage.getByRole('button', { name, exact: true }).click()
  await pressInRow(directorsPage, 'Tahrirlash')
  await directorsPage.getByLabel('Miqdor').fill('0.5')
  await press('Saqlash')
  await expect(directorsPage.getByText("O'zgartirish sababi kiritilishi shart")).toBeVisible()
  await directorsPage.getByLabel("O'zgartirish sababi").fill('x')
  await press('Saqlash')
  await expect(directorsPage.getByText('Mahsulot yangilandi')).toBeVisible()
  await expect(directorsPage.getByRole('dialog')).toBeHidden()
  await expect(directorsPage.getByText('6 250', { exact: true })).toBeVisible()
  await pressInRow(directorsPage, "O'chirish")
  await directorsPage.getByLabel("O'chirish sababi").fill('xato')
  await directorsPage.getByRole('dialog').getByRole('button', { name: "O'chirish" }).click()
  await expect(directorsPage.getByText('Mahsulot topilmadi')).toBeVisible()
  await press("O'chirilganlarni ko'rish")
  await pressInRow(directorsPage, 'Tiklash')
  await expect(directorsPage.getByText('Mahsulot tiklandi')).toBeVisible()
  await expect(directorsPage.getByRole('button', { name: 'Tahrirlash' })).toBeVisible()
  await directorsPage.close()

  const { data: journal } = await pharmacy.director.client
    .from('audit_log')
    .select('action, details')
    .eq('table_name', 'inventory')
    .order('created_at')
  expect(journal).toMatchObject([
    { action: 'INSERT', details: { total: 37_500 } },
    { action: 'UPDATE', details: { reason: 'x', old_data: { quantity: 3 }, new_data: { quantity: 0.5, total: 6250 } } },
    { action: 'SOFT_DELETE', details: { reason: 'xato', deleted_record: { total: 6250 } } },
    { action: 'RESTORE', details: { product_name: 'Aspirin 500mg' } },
  ])
})

test('a page that cannot be read leaves the one before on screen, and behind the last one there is a way back', async ({
  page,
  pharmacy,
  signIn,
}) => {
  const products = Array.from({ length: 20 }, (_, index) => ({ product_name: `Dori ${index}`, quantity: 1, price: 2, total: 2 }))
  await pharmacy.director.client.from('inventory').insert(products).throwOnError()
  await signIn(page, pharmacy.director, '/inventory')
  await expect(page.getByText('Mahsulotlar (20)')).toBeVisible()
  await page.route('**/rest/v1/inventory*', (route) => route.fulfill({ status: 500, json: { message: 'band' } }))
  const next = page.getByRole('button', { name: 'Keyingi' })
  await next.click()
  await expect(page.getByText('Xatolik: band')).toBeVisible()
  await expect(page.getByText('Sahifa 1')).toBeVisible()
  await page.unroute('**/rest/v1/inventory*')
  await next.click()
  await expect(page.getByText('Mahsulot topilmadi')).toBeVisible()
  await page.getByRole('button', { name: 'Oldingi' }).click()
  await expect(page.getByText('Mahsulotlar (20)')).toBeVisible()
})
