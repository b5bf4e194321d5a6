import exceljs from 'exceljs'
import { expect, test } from './fixtures.ts'

test('a long report becomes a file that a spreadsheet program opens', async ({ page, pharmacy, openPiece }) => {
  await openPiece(page, pharmacy.director, 'LongReport')
  const download = page.waitForEvent('download')
  await page.getByRole('button', { name: 'Excel' }).tap()
  const file = await download
  expect(file.suggestedFilename()).toMatch(/^VOLMIRA_Uzun-hisobot_\d{4}-\d\d-\d\d\.xlsx$/)
  const workbook = new exceljs.Workbook()
  await workbook.xlsx.readFile(await file.path())
  expect(workbook.getWorksheet("To'lovlar")?.getCell('L10005').value).toBe(9_999_007)
})
