import { expect, test, vi } from 'vitest'
import type { ReportSheet } from '#/core/files/workbook'
import { type DebtExportRow, exportClientDebtsExcel, type PaymentExportRow } from './exportClientDebts'

const sheets: ReportSheet[] = []
vi.mock('#/core/files/workbook', async (importOriginal) => ({
  ...(await importOriginal<object>()),
  createReport: () => ({ addSheet: (sheet: ReportSheet) => sheets.push(sheet), save: async (name: string) => name }),
}))

const debt = { client_name: 'Ali', phone: null, amount: 2000, paid_amount: 500, remaining_amount: 1500, status: 'overdue' } as DebtExportRow
const payment = { client_name: 'Ali', amount: 500, created_at: '2026-05-01T10:05:00' } as PaymentExportRow

test('the workbook has the debts, the repayments if there are any, and their sums', async () => {
  expect(await exportClientDebtsExcel({ debts: [debt, { ...debt, status: 'closed' }], payments: [payment], paymentNote: 'izoh' })).toBe(
    'Qarz-daftari',
  )
  const [debts, payments, summary] = sheets.splice(0)
  expect(debts?.rows.map((row) => [row[7], row[9], row[10], row[11]])).toEqual([
    [2000, 1500, "Muddati o'tgan", ''],
    [2000, 1500, "To'langan", ''],
  ])
  expect([payments?.rows[0]?.slice(0, 4), payments?.rows[0]?.[7], payments?.notes]).toEqual([
    ['Ali', '01.05.2026', '10:05', 500],
    'naxt',
    ['izoh'],
  ])
  expect(summary?.keyValues?.map(({ value }) => value)).toEqual([2, 4000, 1000, 3000, 0.25, 1, 1500])

  await exportClientDebtsExcel({ debts: [], payments: [] })
  expect(sheets.map(({ name }) => name)).toEqual(['Qarzlar', 'Xulosa'])
  expect(sheets[1]?.keyValues?.map(({ value }) => value)).toEqual([0, 0, 0, 0, 0, 0, 0])
})
