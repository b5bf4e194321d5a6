import { Workbook } from 'exceljs'
import { expect, test } from 'vitest'
import type { Sheet, SheetRow } from './spreadsheet'
import { toXlsx } from './xlsx'

async function write(...sheets: Sheet[]) {
  const workbook = new Workbook()
  await workbook.xlsx.load(await toXlsx(sheets))
  return workbook
}

test('a name that spreadsheet programs refuse is mended', async () => {
  const names = [
    'Kirim/chiqim',
    "'Savdo'",
    'savdo',
    'History',
    "Distribyutorlarning qarzlari bo'yicha",
    "Distribyutorlarning qarzlari bo'lsa",
    '',
  ]
  const workbook = await write(...names.map((name) => ({ name, rows: [] })))
  expect(workbook.worksheets.map((sheet) => sheet.name)).toEqual([
    'Kirim-chiqim',
    'Savdo',
    'savdo (2)',
    'History (2)',
    'Distribyutorlarning qarzlari bo',
    'Distribyutorlarning qarzlar (2)',
    'Varaq',
  ])
})

test('the rows above every printed page are found in a sheet with an apostrophe', async () => {
  const print = { landscape: true, sideMargins: 0.4, endMargins: 0.5, repeatedRows: 5, footer: 'Shifo & Co' }
  const sheet = (await write({ name: "To'lovlar", rows: [], print })).worksheets[0]
  expect(sheet?.pageSetup.printTitlesRow).toBe('1:5')
  expect(sheet?.headerFooter.oddFooter).toBe('&CShifo && Co &P / &N')
})

test('a date keeps the clock of the device', async () => {
  const workbook = await write({ name: 'Savdo', rows: [{ values: [new Date(2026, 0, 1, 2, 30)], styles: { format: 'DD.MM.YYYY HH:mm' } }] })
  expect(workbook.worksheets[0]?.getCell('A1').value).toEqual(new Date('2026-01-01T02:30:00Z'))
})

test('a long note has room for all its lines, and no amount is too wide for its column', async () => {
  const styles = [{ wrap: true }, { format: '#,##0' }]
  const long = 'Mijozlardan eng ko‘p minnatdorchilik olgani uchun'
  const rows = ['Tushlik', long, long.toUpperCase(), 'Izoh '.repeat(1000)].map((note) => ({
    values: [note, 3_252_044_000],
    styles,
    height: 18,
  }))
  const across: SheetRow = { values: [long], styles, merged: [[1, 2]], height: 18 }
  const sheet = (await write({ name: 'Xarajat', rows: [...rows, across], widths: [30, 40] })).worksheets[0]
  expect([1, 2, 3, 4, 5].map((row) => sheet?.getRow(row).height)).toEqual([18, 31, 44, 409, 18])
  expect(sheet?.getCell('B1').alignment.shrinkToFit).toBe(true)
})
