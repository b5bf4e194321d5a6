import type { Page } from '@playwright/test'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { loseAnswer } from './device.ts'
import { expect, test } from './fixtures.ts'

const dialog = (page: Page) => page.getByRole('dialog', { name: "Filialga o'tkazish" })

async function addCampaign({ director, branches }: Pharmacy, medicine_name: string, units: number): Promise<string> {
  const campaign = { branch_id: branches[0], medicine_name, total_quantity: units, remaining_quantity: units, bonus_per_unit: 5000 }
  const { data } = await director.client
    .from('motivation_campaigns')
    .insert({ ...campaign, start_date: '2026-01-01', end_date: '2999-12-31' })
    .select('id')
    .single()
    .throwOnError()
  return data.id
}

async function choose(page: Page, field: string, option: string) {
  await dialog(page).getByLabel(field, { exact: true }).click()
  await page.getByRole('option', { name: option }).click()
}

test('the director moves two units to another branch, which alone can sell them then', async ({ backend, page, pharmacy, signIn }) => {
  const { director, employee, manager, branches } = pharmacy
  await addCampaign(pharmacy, 'Sinupret', 3)
  const campaign = await addCampaign(pharmacy, 'Paracetamol', 10)
  await signIn(page, director, '/motivation')
  await page.getByRole('button', { name: "Filialga o'tkazish" }).click()
  await choose(page, 'Kampaniya', 'Sinupret')
  await dialog(page).getByRole('button', { name: 'Barchasi' }).click()
  await expect(dialog(page).getByText('Tanlangan: 3 / 3')).toBeVisible()
  // Another campaign has other units, none of them chosen.
  await choose(page, 'Kampaniya', 'Paracetamol · Chilonzor · qoldiq 10 dona')
  await expect(dialog(page).getByText('Tanlangan: 0 / 10')).toBeVisible()
  await choose(page, 'Qaysi filialga', 'Yunusobod')
  await dialog(page).getByLabel('Dan').fill('1')
  await dialog(page).getByLabel('Gacha').fill('2')
  await dialog(page).getByRole('button', { name: "Qo'shish" }).click()
  await expect(page.getByText("+2 raqam qo'shildi")).toBeVisible()
  await dialog(page).getByLabel('Sabab').fill('Yunusobodga yetishmaydi')

  // The answer gets lost: the second press moves nothing more.
  await loseAnswer(page, 'rpc/transfer_motivation_serials')
  const send = dialog(page).getByRole('button', { name: "Tasdiqlash va o'tkazish" })
  await send.click()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await send.click()
  await expect(page.getByText('Avval yuborilgan yozuv saqlangan: 2 dona')).toBeVisible()
  await expect(page.getByText('Qoldi: 8')).toBeVisible()
  await expect(page.getByText('Qoldi: 2')).toBeVisible()
  await expect(page.getByText('Sabab: Yunusobodga yetishmaydi')).toHaveCount(1)

  await backend.database.owner.query('update profiles set branch_id = $2 where user_id = $1', [employee.id, branches[1]])
  const { data: moved } = await director.client.from('campaign_transfers').select('target_campaign_id').single().throwOnError()
  const sell = async (person: typeof manager, _campaign_id: string) =>
    (await person.client.rpc('record_motivation_sale_by_serial', { _campaign_id, _serial_no: 1 })).data
  expect(await sell(manager, campaign)).toEqual({ success: false, reason: 'Bu raqam boshqa filialga tegishli: Yunusobod' })
  expect(await sell(employee, moved.target_campaign_id)).toMatchObject({ success: true })
})
