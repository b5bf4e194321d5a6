import { expect, test, vi } from 'vitest'
import type { ListedExpense } from './expenseQueries'
import { exportExpenses } from './exportExpenses'

vi.mock('#/core/files/workbook', () => ({ exportSimpleReport: async ({ period }: { period: string }) => period }))

test.each([
  [{ from: '2026-10-01', to: '2026-10-31' }, '01.10.2026 — 31.10.2026'],
  [{ from: '2026-10-01' }, '01.10.2026 — 20.10.2026'],
  [{}, '05.10.2026 — 20.10.2026'],
])('the workbook names the days of its expenses: %o', async (days, period) => {
  const expenses = ['2026-10-20', '2026-10-05'].map((sana) => ({ sana, miqdor: 1000 }) as ListedExpense)
  expect(await exportExpenses({ expenses, days })).toBe(period)
})
