import { Workbook } from 'exceljs'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { saveFile } from './saveFile'
import { createReport, exportSimpleReport, type ReportSheet } from './workbook'
import { statusCellColors } from './workbookStyles'
import { toXlsx } from './xlsx'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2025, 2, 5, 9, 7), toFake: ['Date'] })
})
afterEach(() => vi.useRealTimers())

async function read(sheet: Partial<ReportSheet>) {
  const report = createReport({ title: 'Savdo' })
  report.addSheet({ name: 'Savdo', columns: [], rows: [], ...sheet })
  const workbook = new Workbook()
  await workbook.xlsx.load(await toXlsx(report.sheets))
  const worksheet = workbook.worksheets[0]
  if (!worksheet) throw new Error('no sheet')
  /** What the reader sees: of cells that became one, the first. */
  const rows = Array.from({ length: worksheet.rowCount }, (_, index) => {
    const cells = Array.from({ length: worksheet.columnCount }, (_, column) => worksheet.getCell(index + 1, column + 1))
    return cells.filter((cell) => cell.master === cell && cell.value !== null).map((cell) => cell.formula ?? cell.value)
  })
  return { worksheet, rows }
}

const SIGNATURE = [['Direktor'], [''], ['__________________  (imzo, muhr)'], [], ['Sana: 05.03.2025 09:07'], ['VOLMIRA  •  Volmira']]

test('a table has its numbers, its sums and its filter', async () => {
  const { worksheet, rows } = await read({
    columns: [
      { header: 'Sana', width: 13 },
      { header: 'Summa', type: 'money' },
    ],
    rows: [
      ['2025-03-04', 1_250_000],
      [undefined, ''],
    ],
    notes: ['Izoh'],
  })
  expect(rows).toEqual([
    ['Volmira'],
    ['SAVDO'],
    ['Filial: Barcha filiallar\nEksport: 05.03.2025 09:07'],
    [],
    ['№', 'Sana', 'Summa'],
    [1, '2025-03-04', 1_250_000],
    [2, '—', 0],
    ['JAMI', '', 'SUM(C6:C7)'],
    [],
    ['Izoh'],
    [],
    [],
    ...SIGNATURE,
  ])
  expect(worksheet.getCell('C8').result).toBe(1_250_000) // for previews, which do not compute
  expect(worksheet.autoFilter).toBe('A5:C5')
  expect(['B6', 'B7'].map((cell) => worksheet.getCell(cell).fill)).toMatchObject([{ pattern: 'none' }, { fgColor: { argb: 'FFF8FAFC' } }])
  expect(worksheet.views[0]).toMatchObject({ state: 'frozen', ySplit: 5, showGridLines: false })
  expect([1, 2, 3].map((column) => worksheet.getColumn(column).width)).toEqual([6, 13, 11])
})

test('a long name takes several lines: in smaller letters nobody could read it', async () => {
  const rows = [['Madina Karimova'], ['Abdurahmonova Dilfuza Akramovna']]
  const { worksheet } = await read({ columns: [{ header: 'Xodim', width: 22 }], rows })
  expect([6, 7].map((row) => worksheet.getRow(row).height)).toEqual([18, 31])
})

test('a sheet names the branch that its rows are of', async () => {
  const columns = [{ header: 'Filial' }]
  const headOf = async (sheet: Partial<ReportSheet>) => String((await read({ columns, ...sheet })).rows[2]).split('\n')[0]
  expect(await headOf({ rows: [['Sergeli'], ['Sergeli']] })).toBe('Filial: Sergeli')
  expect(await headOf({ rows: [['Sergeli'], ['Chilonzor']] })).toBe('Filial: Barcha filiallar')
  expect(await headOf({ rows: [['—']] })).toBe('Filial: Barcha filiallar')
})

test('a summary without columns shows every key figure and its groups', async () => {
  const { worksheet, rows } = await read({
    numbered: false,
    kpis: ['Daromad', 'Xarajat', 'Foyda', 'Aylanma'].map((label, value) => ({ label, value })),
    keyValues: [
      { group: 'Kirim', label: 'Naqd', value: 5 },
      { label: 'Click', value: 6 },
      { group: 'Natija', label: 'Foyda', value: 7 },
    ],
  })
  expect(rows.slice(4)).toEqual([
    ['Daromad', 'Xarajat', 'Foyda', 'Aylanma'],
    [0, 1, 2, 3],
    [],
    ['KIRIM'],
    ['Naqd', 5],
    ['Click', 6],
    ['NATIJA'],
    ['Foyda', 7],
    [],
    [],
    ...SIGNATURE,
  ])
  expect(worksheet.getCell('D9').value).toBe(5)
})

test.each([
  ["Qisman to'langan", 'FF0F7B3D'],
  ["O'chirilgan", 'FFB91C1C'],
  ['O‘chirilgan', 'FF1D4ED8'],
  ['Kech (16 daq)', 'FF92400E'],
  ["To'lov", 'FF1D4ED8'],
])('the state %s is %s', (state, color) => {
  expect(statusCellColors(state).color).toBe(color)
})

vi.mock('#/core/files/saveFile', () => ({ saveFile: vi.fn() }))

test('only a saved report has a name to announce', async () => {
  class FakeWorker {
    onmessage?: (event: unknown) => void
    postMessage = (order: object) => 'authors' in order && this.onmessage?.({ data: { ok: true, file: new ArrayBuffer(1) } })
    terminate() {}
  }
  vi.stubGlobal('Worker', FakeWorker)
  const meta = { title: "To'lovlar hisoboti", branchName: 'Yunusobod (2)' }
  vi.mocked(saveFile).mockResolvedValueOnce(true).mockResolvedValueOnce(false)
  expect(await exportSimpleReport(meta, { columns: [], rows: [] })).toBe('VOLMIRA_To-lovlar-hisoboti_Yunusobod-2_2025-03-05.xlsx')
  expect(await exportSimpleReport(meta, { columns: [], rows: [] })).toBeNull()
})
