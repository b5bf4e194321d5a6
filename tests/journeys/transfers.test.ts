import type { Page } from '@playwright/test'
import exceljs from 'exceljs'
import type { Pharmacy } from '../../local-backend/testPeople.ts'
import { today } from './days.ts'
import { countStored, cutNetwork, loseAnswer, restoreNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { chooseFromMenu, pressInRow } from './steps.ts'

const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).first().click()
const inDialog = (page: Page) => page.getByRole('dialog')

/** Chilonzor has a million, Yunusobod half of it. */
async function startReserves({ director, branches }: Pharmacy) {
  for (const [position, _branch] of branches.entries()) {
    const request = { _branch, _action: 'init', _amount: position === 0 ? 1_000_000 : 500_000, _note: null }
    await director.client.rpc('asset_action', request).throwOnError()
  }
}

async function reservesOf({ director, branches }: Pharmacy): Promise<number[]> {
  const { data } = await director.client.from('branch_assets').select('branch_id, current_balance').throwOnError()
  return branches.map((id) => data?.find(({ branch_id }) => branch_id === id)?.current_balance)
}

async function send({ director, branches }: Pharmacy, amount: number, isBack = false): Promise<string> {
  const [_from_branch, _to_branch] = isBack ? branches.toReversed() : branches
  const request = { _from_branch, _to_branch, _amount: amount, _note: null, _device_info: null }
  const { data } = await director.client.rpc('transfer_branch_asset', request).throwOnError()
  return data.group_id
}

async function sendApproved(pharmacy: Pharmacy, amount: number, isBack = false): Promise<string> {
  const group = await send(pharmacy, amount, isBack)
  await pharmacy.director.client.rpc('approve_branch_transfer', { _group_id: group, _device_info: null }).throwOnError()
  return group
}

async function fillTransfer(page: Page, amount: string) {
  await press(page, 'Yangi transfer')
  await inDialog(page).getByRole('group', { name: 'Qaysi filialga' }).getByRole('button', { name: 'Yunusobod' }).click()
  await inDialog(page).getByRole('textbox', { name: "Summa (so'm)" }).fill(amount)
}

test('a transfer is asked for, approved and given back', async ({ backend, browser, page, pharmacy, signIn }) => {
  await startReserves(pharmacy)
  const [, yunusobod] = pharmacy.branches
  const { id: receiverId } = pharmacy.employee
  await backend.database.owner.query(`update profiles set role = 'menejer', branch_id = $2 where user_id = $1`, [receiverId, yunusobod])
  await signIn(page, pharmacy.manager, '/transfers')
  await fillTransfer(page, '200000')
  await press(page, 'Transfer qilish')
  await expect(page.getByText("So'rov yuborildi · Tasdiqlangach balanslar yangilanadi. Balans: 1 000 000 so'm")).toBeVisible()
  await expect(page.getByRole('button', { name: /^Tasdiqlash/ })).toHaveCount(0)
  await pressInRow(page, 'Amallar')
  await page.getByRole('menuitem', { name: 'Bekor qilish' }).click()
  await expect(page.getByRole('alertdialog')).toContainText('Chilonzor → Yunusobod')
  await press(page, "Yo'q")

  const receiver = await browser.newPage()
  await signIn(receiver, pharmacy.employee, '/transfers')
  await pressInRow(receiver, 'Tasdiqlash')
  await expect(receiver.getByText('Transfer tasdiqlandi · balanslar yangilandi')).toBeVisible()
  expect(await reservesOf(pharmacy)).toEqual([800_000, 700_000])

  const director = await browser.newPage()
  await signIn(director, pharmacy.director, '/transfers')
  await chooseFromMenu(director.getByRole('listitem').first(), 'Qaytarish')
  await inDialog(director).getByLabel('Sabab').fill('xato filial')
  await inDialog(director).getByRole('button', { name: 'Qaytarish' }).click()
  await expect(director.getByText('Transfer qaytarildi · kompensatsiya yozuvi yaratildi')).toBeVisible()
  expect(await reservesOf(pharmacy)).toEqual([1_000_000, 500_000])
})

test('no transfer is approved that has just moved under the finger', async ({ page, pharmacy, signIn }) => {
  await startReserves(pharmacy)
  await send(pharmacy, 200_000)
  await signIn(page, pharmacy.director, '/transfers')
  const resting = page.locator('.resting')
  await expect(page.getByRole('listitem')).toHaveCount(2) // it waits, and stands in the history
  await expect(resting).toHaveCount(0)
  const bothRest = () => page.waitForFunction(() => document.querySelectorAll('.resting').length === 2)
  const group = await send(pharmacy, 100_000, true)
  await bothRest()
  await expect(resting).toHaveCount(0)
  // The history stays as it is, and comes up by a row.
  await pharmacy.director.client.rpc('approve_branch_transfer', { _group_id: group, _device_info: null }).throwOnError()
  await bothRest()
})

test('who counts the shelves reads what is on its way or not yet booked, and closed branches keep their names', async ({
  backend,
  page,
  pharmacy,
  signIn,
}) => {
  await startReserves(pharmacy)
  const { director, branches } = pharmacy
  await send(pharmacy, 200_000)
  await director.client.from('sales').insert({ user_id: director.id, branch_id: branches[1], sana: today(), naxt: 1 }).throwOnError()
  await signIn(page, director, '/branch-assets')
  const count = (branch: string) => chooseFromMenu(page.getByRole('group', { name: branch }), 'Tahrirlash')
  await count('Chilonzor')
  await expect(inDialog(page).getByText("Yo'lda: 200 000 so'm, hali balansda")).toBeVisible()
  await expect(inDialog(page).getByText('Bugungi savdo hali kiritilmagan')).toBeVisible()
  await page.keyboard.press('Escape')
  await count('Yunusobod')
  await expect(inDialog(page).getByText("Qabul qilinmagan: 200 000 so'm, hali balansda emas")).toBeVisible()
  await expect(inDialog(page).getByText('Bugungi savdo hali kiritilmagan')).toBeHidden()

  await backend.database.owner.query('update branches set archived_at = now() where id = $1', [branches[1]])
  await page.goto('/transfers')
  await expect(page.getByText('Chilonzor → Yunusobod').first()).toBeVisible()
})

test('the ledger, the workbook and a printed code tell of transfers', async ({ page, pharmacy, signIn }) => {
  await startReserves(pharmacy)
  const group = await sendApproved(pharmacy, 500_000)
  await sendApproved(pharmacy, 200_000, true)
  await signIn(page, pharmacy.manager, `/transfers?g=${group}`)
  await expect(inDialog(page)).toContainText('Transfer kvitansiyasi')
  await expect(inDialog(page)).toContainText('HolatTasdiqlangan')
  await expect(page).toHaveURL(/\/transfers$/)
  await page.keyboard.press('Escape')

  await page.getByRole('tab', { name: 'Oldi-berdi' }).click()
  await expect(page.getByText("Umumiy aylanma: 700 000 so'm · 2 operatsiya")).toBeVisible()
  await expect(page.getByText("Yunusobod hisobiga sof qo'shilgan: 300 000 so'm")).toBeVisible()
  const download = page.waitForEvent('download')
  await press(page, 'Excel')
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(await (await download).path())
  const list = JSON.stringify(workbook.getWorksheet('Transferlar')?.getSheetValues())
  expect(list).toContain('Filial: Chilonzor')
  expect(list).not.toContain('JAMI') // also of refused ones
  const rows = workbook.getWorksheet('Oldi-berdi')?.getSheetValues() ?? []
  expect(rows.some((row) => Array.isArray(row) && row.includes(300_000) && row.includes('Yunusobod'))).toBe(true)
  await expect(page.getByText('Excel yuklab olindi')).toBeVisible()
})

test('a transfer needs enough money and a network, and is then sent once', async ({ page, pharmacy, signIn }) => {
  await startReserves(pharmacy)
  await signIn(page, pharmacy.manager, '/transfers')
  await fillTransfer(page, '1000001')
  await expect(inDialog(page).getByText('— yetarli emas!')).toBeVisible()
  const send = inDialog(page).getByRole('button', { name: 'Transfer qilish' })
  await expect(send).toBeDisabled()

  const amount = inDialog(page).getByRole('textbox', { name: "Summa (so'm)" })
  await amount.fill('300000')
  await cutNetwork(page)
  await send.click()
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toBeVisible()
  await expect(amount).toHaveValue('300,000')
  expect(await countStored(page, 'offline_queue')).toBe(0)
  await restoreNetwork(page)

  // The request arrives, and its answer does not.
  await loseAnswer(page, 'rpc/transfer_branch_asset')
  const lost = page.waitForEvent('requestfailed', (request) => request.url().includes('transfer_branch_asset'))
  await send.click()
  await lost
  await expect(page.getByText('Server bilan aloqa yo‘q. Qayta urinib ko‘ring')).toHaveCount(1) // the earlier one has faded
  await page.unrouteAll()
  await amount.fill('250000')
  await send.click()
  await expect(page.getByText(/Avval yuborilgan yozuv saqlangan: 300\s000/)).toBeVisible()
  const { data } = await pharmacy.director.client.from('branch_asset_logs').select('amount').eq('type', 'transfer_out')
  expect(data).toEqual([{ amount: 300_000 }])
})
