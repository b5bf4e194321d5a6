import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import exceljs from 'exceljs'
import { cutNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'

const moduleSwitch = (page: Page, name: RegExp) => page.getByRole('switch', { name })

async function expectInMenu(page: Page, names: string[], count: number) {
  await page.getByRole('button', { name: 'Menyuni ochish' }).tap()
  const menu = page.getByRole('dialog', { name: 'Menyu' })
  await menu.getByRole('button', { name: 'Xodimlar', exact: true }).tap()
  await expect(menu.getByRole('link', { name: 'Davomat' })).toBeVisible()
  for (const name of names) await expect(menu.getByRole('link', { name, exact: true })).toHaveCount(count)
  await page.keyboard.press('Escape')
}

test('the director finds his pharmacy, hides a module and relaxes the attendance', async ({ page, pharmacy, signIn, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await signIn(page, pharmacy.director, '/settings?from=menu')
  await expect(page.getByRole('heading', { name: 'Foydalanuvchilar' }).first()).toBeVisible()
  await page.getByRole('tab', { name: 'Dorixona' }).tap()
  await expect(page).toHaveURL(/\/settings\?tab=admin$/)

  const { code } = pharmacy
  await page.getByRole('button', { name: `${code.slice(0, 3)} ${code.slice(3)}` }).tap()
  await expect(page.getByText('Nusxa olindi')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(code)

  // Somebody else has hidden another module since this page was read.
  const { client } = pharmacy.director
  await expect(moduleSwitch(page, /^Shifokorlar/)).toBeEnabled()
  await client
    .from('app_settings')
    .upsert({ key: 'modules', value: { motivation: false } }, { onConflict: 'pharmacy_id,key' })
    .throwOnError()
  await moduleSwitch(page, /^Shifokorlar/).tap()
  await moduleSwitch(page, /^Mijozlar aloqasi/).tap()
  await expect(page.getByText("Bo'lim menyudan yashirildi").first()).toBeVisible()
  await expect(moduleSwitch(page, /^Motivatsiya/)).not.toBeChecked()
  const stored = async () => (await client.from('app_settings').select('value').eq('key', 'modules').single()).data?.value
  await expect.poll(stored).toEqual({ motivation: false, doctors: false, customer_relations: false })
  await expectInMenu(page, ['Shifokorlar', 'Shifokorlar tahlili'], 0)
  await page.reload()
  await expectInMenu(page, ['Shifokorlar', 'Shifokorlar tahlili'], 0)

  const saved: string[] = []
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().includes('app_settings')) saved.push(request.postData() ?? '')
  })
  await page.getByRole('button', { name: /^Oddiy/ }).tap()
  await expect(page.getByText('Oddiy rejim yoqildi')).toBeVisible()
  await page.getByRole('button', { name: /^Oddiy/, pressed: true }).tap()
  await cutNetwork(page)
  await moduleSwitch(page, /^Shifokorlar/).tap()
  await expect(page.getByText(/^Saqlab bo'lmadi: ./)).toBeVisible()
  await expect(moduleSwitch(page, /^Shifokorlar/)).not.toBeChecked()
  expect(saved).toEqual([expect.stringContaining('"mode":"simple"')])
})

test('what could not be read is neither shown nor changed', async ({ page, pharmacy, signIn }) => {
  await page.route(/app_settings\?.*(modules|attendance_mode)|telegram/, (route) =>
    route.fulfill({ status: 500, json: { message: 'down', error: 'Server javob bermadi' } }),
  )
  await signIn(page, pharmacy.director, '/settings?tab=admin')
  await expect(page.getByRole('button', { name: 'Qayta urinish' })).toHaveCount(2)
  await expect(page.getByRole('switch')).toHaveCount(0)
  await expect(page.getByRole('button', { name: /^Kuchli/ })).toHaveCount(0)

  await page.getByRole('tab', { name: 'Zaxira nusxa' }).tap()
  await expect(page.getByText('Server javob bermadi')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Qayta urinish' })).toHaveCount(2)
  await expect(page.getByText(/Bot ulanmagan|Hali zaxira/)).toHaveCount(0)
})

test('the director takes all data along in one workbook', async ({ page, pharmacy, signIn }) => {
  const { director, branches } = pharmacy
  const sale = { user_id: director.id, branch_id: branches[0], sana: '2026-03-10', naxt: 5000 }
  await director.client.from('sales').insert(sale).throwOnError()
  await signIn(page, director, '/settings?tab=admin')
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: "Barcha ma'lumotni Excel'ga yuklash" }).tap()
  await expect(page.getByText('Tayyor: 4 ta yozuv, 8 ta varaq')).toBeVisible()
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.load(readFileSync(await (await download).path()) as never)
  expect(workbook.getWorksheet('Savdo')?.rowCount).toBe(2)

  await page.route('**/functions/v1/telegram-backup', (route) => route.fulfill({ json: { success: true } }))
  await page.getByRole('button', { name: "Barcha ma'lumotni Excel'ga yuklash" }).tap()
  await expect(page.getByText("Excel yuklab bo'lmadi: Fayl tayyorlanmadi")).toBeVisible()
})

test('the director connects his bot and sends a backup', async ({ page, pharmacy, signIn }) => {
  await page.clock.install()
  await signIn(page, pharmacy.director, '/backup')
  await expect(page.getByText('Bot ulanmagan')).toBeVisible()
  await expect(page.getByText('Hali zaxira nusxa olinmagan.')).toBeVisible()
  await page.getByRole('button', { name: 'Zaxira nusxani hozir yuborish' }).tap()
  await expect(page.getByText('Telegram bot ulanmagan')).toBeVisible()

  const [token, chat, save] = [
    page.getByLabel('Bot token'),
    page.getByLabel('Chat ID'),
    page.getByRole('button', { name: 'Tekshirib saqlash' }),
  ]
  await token.fill(' abc ')
  await chat.fill('123456789')
  await save.tap()
  await expect(page.getByText("Bot token noto'g'ri")).toBeVisible()
  await expect(token).toHaveValue('abc')
  await expect(chat).toHaveValue('123456789')

  await token.fill(`7012345678:${'A'.repeat(35)}`)
  await save.tap()
  await expect(page.getByText('Bot ulandi — chatga sinov xabari yuborildi')).toBeVisible()
  await expect(page.getByText('Ulangan: @zaxira_7012345678_bot · chat …6789')).toBeVisible()
  await expect(token).toHaveValue('')

  await page.getByRole('button', { name: 'Zaxira nusxani hozir yuborish' }).tap()
  await expect(page.getByText('Zaxira nusxa boshlandi — fayllar Telegram botingizga ketma-ket keladi')).toBeVisible()
  await page.clock.fastForward(15_000) // the files are on their way for so long
  await expect(page.getByText(/^volmira_.*xlsx$/)).toHaveCount(1)

  await page.getByRole('button', { name: "Botni o'chirish" }).tap()
  await page.getByRole('alertdialog').getByRole('button', { name: "O'chirish" }).tap()
  await expect(page.getByText('Bot ulanmagan')).toBeVisible()
  await expect(page.getByRole('button', { name: "Botni o'chirish" })).toHaveCount(0)
})

test('a manager reads how the sale is entered, and stays out of settings and backups', async ({ page, pharmacy, signIn }) => {
  await page.route('**/rest/v1/module_guides*', async (route) => {
    const guides = await (await route.fetch()).json()
    for (const guide of guides) if (guide.module_key === 'expenses') guide.visible_roles = ['direktor']
    await route.fulfill({ json: guides })
  })
  await signIn(page, pharmacy.manager, '/sales')
  await page.getByRole('button', { name: 'Qanday ishlaydi?' }).tap()
  const guide = page.getByRole('dialog', { name: 'Kunlik savdo qo‘llanmasi' })
  await expect(guide.getByText('Qo‘llanma', { exact: true })).toBeVisible()
  await expect(guide.getByRole('listitem').first()).toBeVisible()

  await page.goto('/expenses')
  await expect(page.getByRole('heading', { name: 'Xarajatlar', exact: true })).toBeVisible()
  await page.waitForLoadState('networkidle')
  await expect(page.getByRole('button', { name: 'Qanday ishlaydi?' })).toHaveCount(0)

  for (const path of ['/settings', '/backup']) {
    await page.goto(path)
    await expect(page).toHaveURL(/\/manager$/)
  }
})
