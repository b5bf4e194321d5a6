import { expect, test, vi } from 'vitest'
import type { ReportSheet } from '#/core/files/workbook'
import { type BoardCycle, buildSalaryBoard, salaryMonthSummary } from '../salaryBoard'
import { exportSalaryExcel } from './exportSalaryExcel'

const sheets = vi.hoisted((): Omit<ReportSheet, 'name'>[] => [])
vi.mock('#/core/files/workbook', () => ({
  exportSimpleReport: async (_: object, sheet: Omit<ReportSheet, 'name'>) => void sheets.push(sheet),
}))

test('the sheet of a month names what is due from the periods before, like the page', async () => {
  const cycle = (cycle_no: number, start: string, end: string, gross: number): BoardCycle => ({
    ...{ id: end, user_id: 'u', kind: 'cycle30', cycle_no, start, end, base: 3_000_000, jarima: 0, gross },
    ...{ marked_paid: false, worked_days: [], paid_days: [], ushlanma: 0, bonus: 0, marked_by_name: null, marked_at: null, note: null },
  })
  const rows = buildSalaryBoard({
    today: '2026-03-10',
    employees: [
      { user_id: 'u', ism: 'Madina', branch_id: 'b', branch_nom: 'Chilonzor', baza: 3_000_000, hired_at: '2026-01-01', first_att: null },
    ],
    cycles: [cycle(1, '2026-01-01', '2026-01-30', 2_500_000), cycle(2, '2026-01-31', '2026-03-01', 3_000_000)],
    loans: [],
  })
  await exportSalaryExcel({ rows, totals: salaryMonthSummary(rows, 2026, 3), month: { year: 2026, month: 2 } })
  expect(sheets[0]?.rows).toHaveLength(1)
  expect(sheets[0]?.kpis?.at(-1)).toMatchObject({ label: 'Oldingi davrlardan qolgan', value: 500_000 })
  expect(sheets[0]?.notes).toEqual([expect.stringMatching(/Madina, 1-davr · 01.01–30.01.2026 — 500\s000 so'm/)])
})
