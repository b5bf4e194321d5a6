import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import exceljs from 'exceljs'
import { today } from './days.ts'
import { cutNetwork } from './device.ts'
import { expect, test } from './fixtures.ts'
import { playDay } from './steps.ts'

const card = (page: Page, title: string) => page.getByRole('button', { name: new RegExp(`^${title} `) })

async function saveOf(page: Page, button: string) {
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: button, exact: true }).tap()
  return await download
}

test('the director reads the figures of today and takes them along', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  await signIn(page, pharmacy.director, '/reports')
  await page.getByRole('button', { name: 'Bugun' }).tap()
  const figures = {
    'Jami savdo': '1 250 000',
    Daromad: '1 000 000',
    Xarajatlar: '100 000',
    'Sof foyda': '108 333',
    'Direktor chiqimi': '30 000',
  }
  for (const [title, amount] of Object.entries(figures)) await expect(card(page, title)).toContainText(`${amount} so'm`)
  await expect(page.getByRole('listitem')).toContainText('Kassa farqi: +0')

  // Another branch sells meanwhile.
  const { client, id: user_id } = pharmacy.director
  await client.from('sales').insert({ user_id, branch_id: pharmacy.branches[1], sana: today(), humo: 1000 })
  await expect(card(page, 'Daromad')).toContainText("1 001 000 so'm")
  await page.getByLabel('Filial').tap()
  await page.getByRole('option', { name: 'Chilonzor' }).tap()
  await expect(card(page, 'Daromad')).toContainText("1 000 000 so'm")

  const file = await saveOf(page, 'Excel')
  expect(file.suggestedFilename()).toBe(`VOLMIRA_Umumiy-hisobot_Chilonzor_${today()}.xlsx`)
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(await file.path())
  expect(workbook.worksheets.map(({ name }) => name)).toEqual(['Xulosa', 'Davomat', 'Savdo', 'Xarajat', 'Distribyutor'])
  const summary = new Map<unknown, unknown>()
  workbook.getWorksheet('Xulosa')?.eachRow((row) => summary.set(row.getCell(1).value, row.getCell(2).value))
  expect([summary.get('Jami xarajat'), summary.get('Sof foyda')]).toEqual([130_000, 108_333])
  const totals: string[] = []
  workbook.getWorksheet('Savdo')?.eachRow((row) => row.getCell(1).value === 'JAMI' && totals.push(row.getCell(10).formula))
  expect(totals).toEqual([expect.stringMatching(/^SUM\(J\d+:J\d+\)$/)])
})

test('what cannot be read is neither a profit nor a backup', async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  await signIn(page, pharmacy.director)
  await page.route('**/rest/v1/expenses?*', (route) => route.fulfill({ status: 500, json: { message: 'Baza javob bermadi' } }))
  await page.goto('/reports')
  const retry = page.getByRole('button', { name: 'Qayta urinish' })
  await expect(retry).toBeVisible()
  await expect(card(page, 'Sof foyda')).toBeHidden()
  const saved: string[] = []
  page.on('download', (file) => saved.push(file.suggestedFilename()))
  await page.getByRole('button', { name: 'Zaxira nusxa' }).tap()
  await expect(page.getByText('Baza javob bermadi')).toBeVisible()
  expect(saved).toEqual([])

  await page.unroute('**/rest/v1/expenses?*')
  await retry.tap()
  await expect(card(page, 'Xarajatlar')).toContainText("100 000 so'm")
  const backup = JSON.parse(await readFile(await (await saveOf(page, 'Zaxira nusxa')).path(), 'utf8'))
  expect(Object.keys(backup)).toEqual(['exported_at', 'sales', 'expenses', 'supplier_transactions', 'suppliers', 'branches', 'profiles'])
  expect(backup.expenses).toHaveLength(2)
})

test("a manager's spreadsheet holds all days of his branch, without a network those of the phone", async ({ page, pharmacy, signIn }) => {
  await playDay(pharmacy)
  const { client, id: created_by } = pharmacy.director
  const supplier_id = crypto.randomUUID()
  await client.from('suppliers').insert({ id: supplier_id, nom: 'Nika', initial_debt: 9000 }).throwOnError()
  const payment = { supplier_id, tur: 'tolov', sana: today(), payment_source: 'uyga', created_by }
  const payments = pharmacy.branches.map((branch_id, index) => ({ ...payment, branch_id, miqdor: [70, 3000][index] }))
  await client.from('supplier_transactions').insert(payments).throwOnError()
  await signIn(page, pharmacy.manager, '/sales')
  const readSheet = async () => {
    const workbook = new exceljs.Workbook()
    await workbook.xlsx.readFile(await (await saveOf(page, 'Excel')).path())
    const sheet = workbook.getWorksheet('Savdo')
    const rows = sheet?.getRows(1, 20) ?? []
    const head = rows.findIndex((row) => row.getCell(1).value === '№')
    return {
      about: sheet?.getCell('A3').value,
      columns: rows[head]?.cellCount,
      paid: rows.slice(head + 1).map((row) => row.getCell(8).value),
    }
  }
  const { about, columns, paid } = await readSheet()
  expect([about, columns]).toEqual([expect.stringContaining('Filial: Chilonzor'), 13])
  expect(paid).toContain(70)
  expect(paid).not.toContain(3000)
  await cutNetwork(page)
  expect((await readSheet()).columns).toBe(10)
})
