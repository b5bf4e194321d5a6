import type { Page } from '@playwright/test'
import { addCampaign, call, noConnection, sell } from './campaigns.ts'
import { countStored, cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

const dialog = (page: Page) => page.getByRole('dialog')
const unpaid = (page: Page) => page.getByRole('button', { name: /^To'lanmagan/ })

/** Leaves the dialog open when the number is refused. */
async function typeAndSell(page: Page, number: string) {
  if (!(await dialog(page).isVisible())) await page.getByRole('button', { name: 'Sotish' }).tap()
  await dialog(page).getByLabel('Motiv raqami').fill(number)
  await dialog(page).getByRole('button', { name: 'Sotish' }).tap()
}

test('staff sell unit by unit, each number once, and the last one is celebrated', async ({ browser, page, pharmacy, signIn }) => {
  const { director, employee, manager } = pharmacy
  await addCampaign(pharmacy, 'Paracetamol 500mg', 3)
  await signIn(page, employee, '/motivation/employee')
  await typeAndSell(page, '4780012345678')
  await expect(page.getByText('Motiv raqamini kiriting')).toBeVisible()
  await loseAnswer(page, 'rpc/record_motivation_sale_by_serial')
  await typeAndSell(page, '2')
  await expect(page.getByText(noConnection)).toBeVisible()
  await page.unrouteAll()
  await dialog(page).getByRole('button', { name: 'Sotish' }).tap()
  await expect(page.getByText("№2 sotildi · +5,000 so'm bonus!")).toBeVisible()
  await expect(unpaid(page)).toContainText('5,000')

  const colleague = await browser.newPage()
  await signIn(colleague, manager, '/motivation/employee')
  await typeAndSell(colleague, '2')
  await expect(colleague.getByText('Bu raqam allaqachon sotilgan')).toBeVisible()
  await expect(dialog(colleague).getByLabel('Motiv raqami')).toHaveValue('2')
  const { data: attempts } = await director.client.from('motivation_fraud_attempts').select('employee_id')
  expect(attempts).toEqual([{ employee_id: manager.id }])

  await expect(dialog(page)).toHaveCount(0)
  await typeAndSell(page, '1')
  await expect(page.getByText('№1 sotildi')).toBeVisible()
  await expect(dialog(page)).toHaveCount(0)
  await typeAndSell(page, '3')
  await expect(dialog(page).getByText('🎉 Tabriklaymiz!')).toBeVisible()
  await expect(page.getByText('№3 sotildi')).toHaveCount(0)
  await dialog(page).getByRole('button', { name: 'Davom etish' }).tap()
  await expect(page.getByText('🏆 Bu motiv yakunlangan')).toBeVisible()
  await expect(unpaid(page)).toContainText('15,000')
})

test('what comes back takes its bonus along, once, also after the payment', async ({ page, pharmacy, signIn }) => {
  const { employee, manager, branches } = pharmacy
  const campaign = await addCampaign(pharmacy, 'Paracetamol 500mg', 3)
  for (const number of [1, 2, 3]) await sell(employee, campaign, number)
  const payout = { _employee_id: employee.id, _branch_id: branches[0], _campaign_id: campaign, _note: null }
  const first = await call(manager, 'pay_motivation_bonus', { ...payout, _amount: 10_000 })
  await call(manager, 'pay_motivation_bonus', { ...payout, _amount: 5000 })

  await signIn(page, employee, '/motivation/employee')
  await expect(page.getByText("✅ To'liq to'langan")).toBeVisible()
  await page.getByRole('button', { name: 'Motivni qaytarish' }).tap()
  await dialog(page).getByLabel('Motiv raqami').fill('2')
  await loseAnswer(page, 'rpc/record_motivation_return_by_serial')
  await dialog(page).getByLabel('Motiv raqami').press('Enter')
  await expect(page.getByText(noConnection)).toBeVisible()
  await page.unrouteAll()
  await dialog(page).getByRole('button', { name: 'Qaytarish' }).tap()
  await expect(page.getByText("№2 qaytarildi · -5,000 so'm bonus")).toBeVisible()
  await expect(unpaid(page)).toContainText('-5,000')
  await call(manager, 'delete_motivation_payout', { _payout_id: first, _reason: 'xato kiritildi' })
  await expect(unpaid(page)).toContainText(/[^-]5,000/)

  await expect(dialog(page)).toHaveCount(0)
  await page.getByRole('button', { name: 'Qaytarib keldi' }).first().tap()
  await dialog(page).getByLabel('Qaytarilgan miqdor').fill('2')
  await dialog(page).getByRole('button', { name: 'Qaytarish' }).tap()
  await expect(page.getByText('Faqat 1 dona qaytarish mumkin')).toBeVisible()
  await dialog(page).getByLabel('Qaytarilgan miqdor').fill('1')
  await loseAnswer(page, 'rpc/record_motivation_return')
  await dialog(page).getByRole('button', { name: 'Qaytarish' }).tap()
  await expect(page.getByText(noConnection)).toBeVisible()
  await page.unrouteAll()
  await dialog(page).getByRole('button', { name: 'Qaytarish' }).tap()
  await expect(page.getByText('Avval yuborilgan yozuv saqlangan: 1 dona')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Qaytarib keldi' })).toHaveCount(1)
  const { data: returns } = await employee.client.from('motivation_returns').select('returned_bonus')
  expect(returns).toHaveLength(2)
})

test('a unit that was moved sells in its new branch only', async ({ backend, browser, page, pharmacy, signIn }) => {
  const { director, employee, manager, branches } = pharmacy
  const campaign = await addCampaign(pharmacy, 'Paracetamol 500mg', 10)
  const moved = { _src_campaign_id: campaign, _to_branch_id: branches[1], _serial_nos: [9, 10], _reason: 'kerak' }
  await call(director, 'transfer_motivation_serials', moved)
  await backend.database.owner.query('update profiles set branch_id = $1 where user_id = $2', [branches[1], employee.id])

  await signIn(page, employee, '/motivation/employee')
  await typeAndSell(page, '9')
  await expect(page.getByText('№9 sotildi')).toBeVisible()

  const other = await browser.newPage()
  await signIn(other, manager, '/motivation/employee')
  await typeAndSell(other, '9')
  await expect(other.getByText('Bu raqam boshqa filialga tegishli: Yunusobod')).toBeVisible()
})

test('without a network the number stays, and sells once when it is back', async ({ page, pharmacy, signIn }) => {
  await addCampaign(pharmacy, 'Paracetamol 500mg', 10)
  await signIn(page, pharmacy.employee, '/motivation/employee')
  await expect(page.getByRole('button', { name: 'Sotish' })).toBeVisible()
  await cutNetwork(page)
  await typeAndSell(page, '7')
  await expect(page.getByText(noConnection)).toBeVisible()
  await expect(dialog(page).getByLabel('Motiv raqami')).toHaveValue('7')
  expect(await countStored(page, 'offline_queue')).toBe(0)
  await restoreNetwork(page)
  await dialog(page).getByRole('button', { name: 'Sotish' }).tap()
  await expect(page.getByText('№7 sotildi')).toBeVisible()
  const { data: sales } = await pharmacy.employee.client.from('motivation_sales').select('quantity')
  expect(sales).toEqual([{ quantity: 1 }])
})
