import type { Page } from '@playwright/test'
import exceljs from 'exceljs'
import { today } from './days.ts'
import { cutNetwork, turnAway } from './device.ts'
import { expect, test } from './fixtures.ts'
import { openAnalysis, playDay } from './steps.ts'

const tile = (page: Page, label: string) => page.getByText(label, { exact: true }).locator('..')
/** The dark card, which reads its amount once it has come to rest. */
const turnover = (page: Page) => page.locator('section', { hasText: 'Jami savdo aylanmasi' })
const cardOf = (page: Page, label: string) => page.locator('.card', { has: page.getByText(label, { exact: true }) }).first()

test('the home follows a day while it is open, and shows it again without a network', async ({ page, context, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director)
  await expect(tile(page, 'Bugungi savdo')).toContainText('0')
  await expect(page.getByText('Bugun harakat qayd etilmagan')).toBeVisible()
  await playDay(pharmacy)
  await expect(tile(page, 'Bugungi savdo')).toContainText('1.3M')
  await expect(tile(page, 'Bugungi xarajat')).toContainText('130K')
  await expect(turnover(page)).toContainText("1 270 000 so'm")
  const split = page.locator('.card', { hasText: 'Bugungi pul harakati' })
  await expect(split).toContainText('Savdo91%')
  await expect(split).toContainText('Xarajat9%')

  await turnAway(page)
  await cutNetwork(page)
  await page.close()
  const reopened = await context.newPage()
  await reopened.goto('/')
  await expect(reopened.getByText("Offline — oxirgi saqlangan ma'lumotlar ko'rsatilmoqda")).toBeVisible()
  await expect(turnover(reopened)).toContainText("1 270 000 so'm")
  await expect(tile(reopened, 'Bugungi savdo')).toContainText('1.3M')

  await reopened.getByRole('radio', { name: 'Yil' }).press(' ')
  await expect(turnover(reopened).getByRole('button', { name: 'Qayta urinish' })).toBeVisible()
  await expect(turnover(reopened)).toContainText('—')
  await expect(tile(reopened, 'Bugungi savdo')).toContainText('1.3M')
})

test('reads that fail at the first start take no other figure with them, and are made anew', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  const failing = /\/rest\/v1\/(profiles\?select=user_id|branch_assets\?|sales\?.*&or=)/
  await page.route(failing, (route) => route.fulfill({ status: 500, json: {} }))
  await signIn(page, pharmacy.director)
  const balance = page.getByRole('button', { name: /^Jami qoldiq/ })
  const branch = page.getByRole('button', { name: /^Chilonzor/ })
  await expect(turnover(page)).toContainText("1 270 000 so'm")
  await expect(tile(page, 'Bugungi savdo')).toContainText('1.3M')
  await expect(tile(page, 'Faol filiallar')).toContainText('2')
  await expect(turnover(page)).toContainText('Taqqoslash yuklanmadi')
  await expect(balance).toHaveText(/Qayta urinish—/)
  await expect(branch).toHaveText(/Jami qoldiq—.*Savdo1.270.000.*Menejerlar: —/)

  await turnAway(page)
  await page.reload()
  await expect(turnover(page)).toContainText("1 270 000 so'm")
  await expect(balance).toHaveText(/Qayta urinish—/)
  await page.unroute(failing)
  await balance.tap()
  await expect(balance).toContainText('2 ta faol filial balansi')
  await expect(branch).not.toContainText('Menejer')
  await expect(page.getByText('Qayta urinish')).toHaveCount(0)
})

test("another period does not bring back the day's figures of its last reading", async ({ page, pharmacy, signIn }) => {
  await signIn(page, pharmacy.director)
  const choose = (period: string) => page.getByRole('radio', { name: period }).first().press(' ') // a tap would miss what moves meanwhile
  await choose('Yil')
  await expect(turnover(page)).toContainText('Bu yil')
  await choose('Oy')
  await playDay(pharmacy)
  await expect(tile(page, 'Bugungi savdo')).toContainText('1.3M')
  await cutNetwork(page)
  await expect(page.getByText('Offline — oxirgi saqlangan')).toBeVisible() // it moves what stands below
  await choose('Yil')
  await expect(turnover(page)).toContainText("Bu yil0 so'm")
  await expect(tile(page, 'Bugungi savdo')).toContainText('1.3M')
})

test('the reason of a rejection is not lost when newer requests push the request off the home', async ({ page, pharmacy, signIn }) => {
  const { client, id: user_id } = pharmacy.employee
  const ask = (sarlavha: string) => ({
    ...{ id: crypto.randomUUID(), user_id, turi: 'boshqa', sarlavha, status: 'pending' },
    ...{ sana_boshlanish: '2026-12-31', sana_tugash: '2026-12-31' },
  })
  const first = Array.from({ length: 10 }, () => ask('Xalat'))
  await client.from('sorovlar').insert(first).throwOnError()
  await signIn(page, pharmacy.director)
  await page.getByRole('button', { name: 'Rad', exact: true }).last().tap()
  const dialog = page.getByRole('dialog', { name: 'Rad etish' })
  await dialog.getByRole('textbox').fill('Omborda bor')
  await client.from('sorovlar').insert(ask("Qo'lqop")).throwOnError()
  await expect(page.getByText("Qo'lqop")).toBeAttached()
  await dialog.getByRole('button', { name: 'Rad etish' }).tap()
  await expect(page.getByText('Rad etildi ❌')).toBeVisible()
  await expect(dialog).toBeHidden()
  const { data } = await client.from('requests').select('title, rejection_reason').eq('status', 'rejected')
  expect(data).toEqual([{ title: 'Xalat', rejection_reason: 'Omborda bor' }])
})

test('the detailed analysis of all branches and of one, as a workbook too', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  await signIn(page, pharmacy.director)
  await openAnalysis(page)
  await expect(page.getByText('👉 JAMI SAVDO')).toContainText('1 250 000')
  for (const [label, figure] of [
    ['Daromad', '1 080 000'],
    ['Sof xarajat', '100 000'],
    ['Sof foyda', '108 333'],
  ] as const) {
    await expect(cardOf(page, label)).toContainText(figure)
  }
  await page.getByRole('button', { name: /^Sof xarajat/ }).tap()
  await expect(page.getByRole('listitem').filter({ hasText: 'Transport' })).toContainText("1 ta yozuv100 000 so'm")
  await expect(page.getByRole('row', { name: /Chilonzor 1\.0M/ })).toContainText(/1\.0M100K108K/)

  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Excel' }).tap()
  const file = await download
  expect(file.suggestedFilename()).toBe(`VOLMIRA_Direktor-hisobot_${today()}.xlsx`)
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(await file.path())
  expect(workbook.worksheets.map(({ name }) => name)).toEqual(['Umumiy', 'Filiallar', 'Xarajat kesimi'])

  await page.getByRole('combobox', { name: 'Filial' }).first().tap()
  await page.getByRole('option', { name: 'Yunusobod' }).tap()
  await expect(cardOf(page, 'Daromad')).toContainText("Daromad0 so'm")
  await expect(cardOf(page, 'Sof foyda')).toContainText('0')
  await expect(page.getByText('Filiallar taqqoslash')).toBeHidden()
})

test('a failed read is no figure, and a card whose code is missing costs its own place only', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  await page.route('**/rest/v1/employee_loans?*', (route) => route.fulfill({ status: 500, json: {} }))
  await page.route('**/assets/SalesTrendChart-*.js', (route) => route.abort())
  await signIn(page, pharmacy.director)
  await expect(turnover(page)).toContainText("1 270 000 so'm")
  await expect(page.getByText("Ma'lumot yuklanmadi")).toHaveCount(1)
  await page.unroute('**/assets/SalesTrendChart-*.js')
  await page.getByRole('button', { name: 'Qayta urinish' }).tap()
  await expect(page.getByText('Savdo trendi · 30 kun')).toBeVisible()

  await openAnalysis(page)
  await expect(page.getByText("Ma'lumot yuklanmadi")).toBeVisible()
  await expect(page.getByText('👉 JAMI SAVDO')).toContainText('—')
  await expect(page.getByRole('button', { name: 'Excel' })).toBeDisabled()
  await page.unroute('**/rest/v1/employee_loans?*')
  await page.getByRole('button', { name: 'Qayta urinish' }).tap()
  await expect(page.getByText('👉 JAMI SAVDO')).toContainText('1 250 000')
})
