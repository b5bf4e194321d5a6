import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'

const days = { start_date: '2026-01-01', end_date: '2099-01-01' }

const press = (page: Page, name: string) => page.getByRole('button', { name }).first().click()
const dialog = (page: Page) => page.getByRole('dialog')

async function sell(page: Page, amount: string) {
  await press(page, 'Sotish kiritish')
  await dialog(page).getByLabel('Sotilgan summa').fill(amount)
  await dialog(page).getByRole('button', { name: 'Sotish' }).click()
}

test('staff sell goods near their expiry until nothing remains', async ({ browser, page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.manager, '/srog')
  await press(page, 'Kampaniya yaratish')
  await dialog(page).getByRole('button', { name: 'Yaratish' }).click()
  await expect(page.getByText("Maydonlarni to'ldiring")).toBeVisible()
  await dialog(page).getByLabel('Nom').fill('Yanvar aksiyasi')
  await dialog(page).getByLabel('Umumiy summa').fill('500000')
  await expect(dialog(page).getByText("Avtomatik bonus fondi: 50,000 so'm")).toBeVisible()
  await dialog(page).getByRole('button', { name: 'Yaratish' }).click()
  await expect(page.getByText('Kampaniya yaratildi')).toBeVisible()

  const elsewhere = { title: 'Yozgi aksiya', branch_id: pharmacy.branches[1], total_amount: 100_000, bonus_pct: 10, ...days }
  await pharmacy.director.client.from('srog_campaigns').insert(elsewhere).throwOnError()
  const phone = await browser.newPage()
  await signIn(phone, pharmacy.employee, '/srog')
  await expect(phone.getByText('Yozgi aksiya')).toBeVisible()
  await expect(phone.getByRole('button', { name: 'Sotish kiritish' })).toHaveCount(1)
  await sell(phone, '200000')
  await expect(phone.getByText("Bonus: +20,000 so'm")).toBeVisible()
  await expect(phone.getByText('Bajarilgan 40%')).toBeVisible()
  await sell(phone, '300001')
  await expect(phone.getByText('Qoldiqdan oshib ketdi')).toBeVisible()

  // The answer gets lost on its way back: the second press books nothing more.
  await loseAnswer(phone, 'rpc/record_srog_sale')
  await dialog(phone).getByLabel('Sotilgan summa').fill('300000')
  await dialog(phone).getByRole('button', { name: 'Sotish' }).click()
  await expect(phone.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await dialog(phone).getByRole('button', { name: 'Sotish' }).click()
  await expect(phone.getByText("Avval yuborilgan yozuv saqlangan: 300,000 so'm")).toBeVisible()
  await expect(phone.getByRole('button', { name: 'Mening bonusim' })).toContainText('50,000')

  await expect(page.getByRole('button', { name: 'Tugagan kampaniyalar' })).toContainText('1')
  await expect(page.getByRole('button', { name: 'Berilgan bonuslar' })).toContainText('50,000') // the sales come beside the campaigns
  const download = page.waitForEvent('download')
  await press(page, 'CSV eksport')
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^srog_sotuvlari_\d{8}_\d{4}\.csv$/)
  const lines = readFileSync(await file.path(), 'utf8').split('\n')
  expect(lines[0]).toBe('\ufeff"Sana","Kampaniya","Filial","Xodim","Summa","Bonus","Izoh"')
  expect(lines[1]).toMatch(/^"[\d-]+","Yanvar aksiyasi","Chilonzor","xodim .*","300000","30000",""$/)
  expect(lines).toHaveLength(3)

  await signIn(page, pharmacy.director, '/srog')
  await page.getByRole('tab', { name: 'Tarix' }).click()
  await page.getByRole('button', { name: "O'chirish: 200,000" }).click()
  await dialog(page).getByRole('textbox').fill('bitta nol ortiqcha')
  await dialog(page).getByRole('button', { name: "O'chirish" }).click()
  await expect(page.getByText("So'nggi sotuvlar (1)")).toBeVisible()
  await expect(phone.getByText('Bajarilgan 60%')).toBeVisible()
  await expect(phone.getByRole('button', { name: 'Mening bonusim' })).toContainText('30,000')
})

test('what somebody has earned by quick sales is named where a bonus is given, until it is given', async ({ page, pharmacy, signIn }) => {
  const { employee, manager, branches } = pharmacy
  const campaign = { id: crypto.randomUUID(), title: 'Siroplar', branch_id: branches[0], total_amount: 5_000_000, bonus_pct: 10, ...days }
  await manager.client.from('srog_campaigns').insert(campaign).throwOnError()
  await employee.client.rpc('record_srog_sale', { _campaign_id: campaign.id, _amount: 1_000_000, _note: null }).throwOnError()
  await signIn(page, manager, '/salary')
  await page.getByRole('button', { name: /^xodim/ }).click()
  const give = async () => page.getByRole('button', { name: 'Bonus', exact: true }).click()
  await give()
  const owed = page.getByText("Muddati yaqin tovarlar: 100 000 so'm berilmagan")
  await expect(owed).toBeVisible()
  await press(page, 'Shu summani kiritish')
  await dialog(page).getByRole('button', { name: 'Bonus berish' }).click()
  await expect(page.getByText(/Bonus tasdiqlandi ✅ — xodim .* ga 100\s000 so'm/)).toBeVisible()
  const read = page.waitForResponse(/employee_bonuses.*note/)
  await give()
  await read
  await expect(dialog(page).getByLabel("Summa (so'm)")).toHaveValue('')
  await expect(owed).toBeHidden()
})

test('a manager moves half of a quick sale to another branch', async ({ page, pharmacy, signIn }) => {
  const { manager, branches } = pharmacy
  const campaign = { title: 'Siroplar', branch_id: branches[0], total_amount: 500_000, bonus_pct: 10, ...days }
  await manager.client.from('srog_campaigns').insert(campaign).throwOnError()
  await signIn(page, manager, '/srog')
  await press(page, "Filialga o'tkazish")
  await dialog(page).getByLabel('Kampaniya').click()
  await page.getByRole('option', { name: "Siroplar · Chilonzor · qoldiq 500,000 so'm" }).click()
  await dialog(page).getByLabel('Qaysi filialga').click()
  await page.getByRole('option', { name: 'Yunusobod' }).click()
  await press(page, '50%')
  await press(page, "Tasdiqlash va o'tkazish")
  await expect(page.getByText("Sabab kamida 5 belgi bo'lishi kerak")).toBeVisible()
  await dialog(page).getByLabel('Sabab').fill('Yunusobodga yetishmaydi')
  await press(page, "Tasdiqlash va o'tkazish")
  await expect(page.getByText("Filialga muvaffaqiyatli o'tkazildi")).toBeVisible()
  await expect(page.getByText('Sabab: Yunusobodga yetishmaydi')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Faol kampaniyalar' })).toContainText('250,000')
})
