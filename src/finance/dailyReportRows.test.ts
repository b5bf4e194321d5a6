import { expect, test } from 'vitest'
import { buildDailyReportRows } from './dailyReportRows'
import type { FinanceRows } from './financeTotals'
import { reportPeriod } from './reportsPage/reportPeriod'

const sana = '2026-09-10'
const rows: FinanceRows = {
  sales: [{ sana, naxt: 1000, humo: 200, uzkard: 300, click: 500, qora_kassa: 10, uyga_pul: 400, ortiqcha_summa: 100, haqiqiy_naxt: 990 }],
  returns: [],
  expenses: [
    { sana, miqdor: 50, turi: 'Ijara', source: 'branch' },
    { sana, miqdor: 60, turi: 'Oylik', source: 'branch' },
    { sana, miqdor: 70, turi: 'doktor_bonus', source: 'branch' },
    { sana: '2026-09-12', miqdor: 80, turi: 'Ijara', source: 'director' },
  ],
  supplierRows: [
    { sana: '2026-09-09', miqdor: 900, tur: 'tolov' },
    { sana: '2026-09-11', miqdor: 5000, tur: 'qarz' },
  ],
  payouts: [{ sana, amount: 7 }],
  srogSales: [{ sana, amount: 8 }],
}

test('every day that moved money of the branches has a row', () => {
  const days = buildDailyReportRows(rows, 20)
  expect(days.map(({ sana: day, turnover, netProfit, kassaFarq, hasRecon }) => [day, turnover, netProfit, kassaFarq, hasRecon])).toEqual([
    ['2026-09-09', 900, 150, 0, false],
    ['2026-09-10', 2500, 367, -10, true],
  ])
})

test.each([
  ['week', '2026-03-04', '2026-03-10'],
  ['month', '2026-03-01', '2026-03-31'],
  ['year', '2026-01-01', '2026-12-31'],
  ['custom', '2026-03-02', '2026-03-10'],
] as const)('the period "%s" on 10 March', (preset, from, to) => {
  expect(reportPeriod(preset, { from: '2026-03-02' }, '2026-03-10')).toEqual({ from, to })
})
