import type { Page } from '@playwright/test'
import { dayAfter } from './days.ts'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'
import { playDay, press } from './steps.ts'

const inDialog = (page: Page) => page.getByRole('dialog')

async function enterAmount(page: Page, amount: string) {
  await inDialog(page).getByRole('textbox', { name: "Summa (so'm)" }).fill(amount)
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(inDialog(page)).toBeHidden()
}

test('a director opens a branch, starts its reserve and closes it again', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  await signIn(page, pharmacy.director, '/branches')
  const selling = page.locator('.card').filter({ has: page.getByRole('heading', { name: 'Chilonzor' }) })
  await expect(selling).toContainText('1 000 000')
  await press(page, "Filial qo'shish")
  await inDialog(page).getByLabel('Nomi').fill('Sergeli')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText("Filial qo'shildi")).toBeVisible()
  const card = page.locator('.card').filter({ has: page.getByRole('heading', { name: 'Sergeli' }) })
  await expect(card).toContainText("🔴 Savdo yo'q")
  await expect(card).toContainText('Menejer tayinlanmagan')
  await expect(card).toContainText("Joylashuvi yo'q: «Keldim» ishlamaydi")

  await page.goto('/branch-assets')
  const reserve = page.locator('.card').filter({ has: page.getByRole('heading', { name: 'Sergeli' }) })
  await expect(reserve).toContainText('Sozlanmagan')
  await reserve.getByRole('button', { name: 'Ishga tushirish' }).click()
  await enterAmount(page, '1000000')
  await expect(reserve).toContainText('Reyting: 100/100')
  await reserve.getByRole('button', { name: "Muddati o'tgan" }).click()
  await enterAmount(page, '100000')
  await reserve.getByRole('button', { name: "Muddati o'tgan" }).click()
  await expect(inDialog(page)).toContainText("Shu oy uchun kiritilgan: 100 000 so'm")
  await enterAmount(page, '50000')
  await expect(reserve).toContainText("Balans950 000 so'm")
  await expect(reserve).toContainText('Reyting: 89/100')

  await page.goto('/branches')
  await card.getByRole('button', { name: 'Arxivga olish' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Arxivlash' }).click()
  await expect(page.getByText("Filial arxivga o'tkazildi")).toBeVisible()
  await expect(card).toBeHidden()
})

test('a branch whose confirmation got lost is there once, and the director reads under which name', async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director, '/branches')
  await press(page, "Filial qo'shish")
  await inDialog(page).getByLabel('Nomi').fill('Sergelli')
  await loseAnswer(page, 'branches')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText("Filial qo'shishda xatolik")).toBeVisible()
  await page.unrouteAll()
  await inDialog(page).getByLabel('Nomi').fill('Sergeli')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Avval yuborilgan yozuv saqlangan: Sergelli')).toBeVisible()
  await expect(page.getByRole('heading', { name: /^Sergel/ })).toHaveText(['Sergelli'])
})

test('the people of a branch whose place was pasted check in on its first morning', async ({
  page,
  context,
  backend,
  pharmacy,
  signIn,
}) => {
  await signIn(page, pharmacy.director, '/branches')
  await press(page, "Filial qo'shish")
  await inDialog(page).getByLabel('Nomi').fill('Sergeli')
  await inDialog(page).getByLabel('Kenglik').fill('412262, 69.2195')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(inDialog(page)).toContainText('−90 dan 90 gacha son kiriting')
  await inDialog(page).getByLabel('Kenglik').fill('41.2262, 69.2195')
  await expect(inDialog(page).getByLabel('Uzunlik')).toHaveValue('69.2195')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText("Filial qo'shildi")).toBeVisible()

  await backend.database.owner.query(
    `update profiles p set branch_id = b.id from branches b where b.nom = 'Sergeli' and b.pharmacy_id = $1 and user_id = $2`,
    [pharmacy.id, pharmacy.employee.id],
  )
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 41.2262, longitude: 69.2195, accuracy: 10 })
  const arrival = await context.newPage()
  await signIn(arrival, pharmacy.employee, '/attendance')
  await press(arrival, 'Keldim')
  await arrival.getByRole('button', { name: 'Roziman' }).click()
  await expect(arrival.getByRole('button', { name: 'Ketdim', exact: true })).toBeVisible()
})

test('a director corrects a name that he read before a colleague entered the place', async ({ page, pharmacy, signIn }) => {
  const branches = () => pharmacy.director.client.from('branches')
  await signIn(page, pharmacy.director, '/branches')
  await page
    .getByRole('button', { name: /^Tahrirlash/ })
    .first()
    .click()
  const place = { lat: 41.2757, lng: 69.2041, work_start: '07:30:00' }
  await branches().update(place).eq('pharmacy_id', pharmacy.id).throwOnError()
  await inDialog(page).getByLabel('Nomi').fill('Yangi nom')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Filial yangilandi')).toBeVisible()
  const { data } = await branches().select('lat, lng, work_start').eq('nom', 'Yangi nom').throwOnError()
  expect(data).toEqual([place])
})

test('who sets a balance anew reads that it has moved meanwhile', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  const { client } = pharmacy.director
  const act = (_action: string, _amount: number) =>
    client.rpc('asset_action', { _branch: branch, _action, _amount, _note: null }).throwOnError()
  await act('init', 1_000_000)
  await signIn(page, pharmacy.director, '/branch-assets')
  await page.locator('.card').getByRole('button', { name: 'Amallar' }).click()
  await page.getByRole('menuitem', { name: 'Tahrirlash' }).click()
  const amount = inDialog(page).getByRole('textbox', { name: "Yangi balans (so'm)" })
  await expect(amount).toHaveValue('1,000,000')
  await act('deposit', 200_000)
  await expect(amount).toHaveValue('1,200,000')
  await amount.fill('1150000')
  await act('deposit', 300_000)
  await expect(inDialog(page)).toContainText("1 200 000 so'm → 1 500 000 so'm. Kiritgan summangizni tekshiring")
  await expect(amount).toHaveValue('1,150,000')
})

test('money whose confirmation got lost is added once', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  const { client } = pharmacy.director
  await client.rpc('asset_action', { _branch: branch, _action: 'init', _amount: 1_000_000, _note: null }).throwOnError()
  await signIn(page, pharmacy.manager, '/branch-assets')
  await press(page, "Qo'shish")
  await inDialog(page).getByRole('textbox', { name: "Summa (so'm)" }).fill('200000')
  await loseAnswer(page, 'rpc/asset_action')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await page.unrouteAll()
  await inDialog(page).getByRole('textbox', { name: "Summa (so'm)" }).fill('300000')
  await inDialog(page).getByRole('button', { name: 'Saqlash' }).click()
  await expect(page.getByText("Avval yuborilgan yozuv saqlangan: 200 000 so'm")).toBeVisible()
  await expect(inDialog(page)).toBeHidden()
  const { data } = await client.from('branch_assets').select('current_balance').eq('branch_id', branch).single()
  expect(data).toEqual({ current_balance: 1_200_000 })
})

test('reserves that cannot be read are not called missing', async ({ page, pharmacy, signIn }) => {
  await page.route('**/rest/v1/branch_assets*', (route) => route.fulfill({ status: 500, json: { message: 'busy' } }))
  await signIn(page, pharmacy.director, '/branch-assets')
  await expect(page.getByText('Filial qoldiqlari yuklanmadi')).toBeVisible()
  await expect(page.getByText(/Sozlanmagan|Ishga tushirish/)).toHaveCount(0)
})

test('the total of all reserves leads to the record behind a change', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  const { client, id } = pharmacy.director
  await client.rpc('asset_action', { _branch: branch, _action: 'init', _amount: 2_000_000, _note: null }).throwOnError()
  const today = dayAfter(0)
  await client
    .from('sales')
    .insert({ user_id: id, branch_id: branch, sana: today, naxt: 1_000_000, humo: 200_000, uyga_pul: 300_000 })
    .throwOnError()

  await signIn(page, pharmacy.director)
  await page.getByRole('button', { name: /^Jami qoldiq/ }).click()
  const sheet = page.getByRole('dialog', { name: 'Jami qoldiq' })
  await expect(sheet).toContainText('2 ta faol filial')
  await sheet.getByRole('button', { name: 'Chilonzor' }).click()
  const summary = page.getByRole('region', { name: 'Davr xulosasi' })
  await expect(summary).toContainText('Jami kirim+2 000 000 so‘mJami chiqim−1 500 000 so‘m')
  await page.getByRole('combobox', { name: 'Hodisa turi' }).click()
  await page.getByRole('dialog').last().getByText('Savdo', { exact: true }).click()
  await expect(summary).toContainText('Jami kirim+0 so‘mJami chiqim−1 500 000 so‘mDavr boshida0 so‘mDavr oxirida500 000 so‘m')
  await sheet.getByRole('button', { name: /^Savdo/ }).click()
  await expect(sheet).toContainText('Humo200 000 so‘m')
  await press(page, 'Tarixga qaytish')
  await expect(summary).toBeVisible()
})

test('the period of a long history can be chosen on a small phone', async ({ page, pharmacy, signIn }) => {
  const [branch] = pharmacy.branches
  const { client } = pharmacy.director
  await client.rpc('asset_action', { _branch: branch, _action: 'init', _amount: 100, _note: null }).throwOnError()
  for (let entry = 0; entry < 9; entry++)
    await client.rpc('asset_action', { _branch: branch, _action: 'deposit', _amount: 100, _note: null }).throwOnError()

  await page.setViewportSize({ width: 360, height: 640 })
  await signIn(page, pharmacy.director)
  await page.getByRole('button', { name: /^Jami qoldiq/ }).click()
  const sheet = page.getByRole('dialog', { name: 'Jami qoldiq' })
  await sheet.getByRole('button', { name: 'Chilonzor' }).click()
  await expect(sheet.getByRole('listitem')).toHaveCount(10)
  const period = sheet.getByRole('group', { name: 'Davr' })
  expect((await period.boundingBox())?.height).toBeGreaterThanOrEqual(44)
  await period.getByRole('button', { name: 'Hafta' }).tap()
  await expect(period.getByRole('button', { name: 'Hafta' })).toHaveAttribute('aria-pressed', 'true')
})
