import { expect, test } from 'vitest'
import { addDays } from '#/core/days'
import type { FinanceRows } from '../financeTotals'
import { computeBranchFinance, computeDashboardTotals, computeFinanceTrend } from './dashboardFigures'
import { previousEqualPeriod } from './financeFilter'

const at = { sana: '2026-12-05', branch_id: 'a' }
const rows: FinanceRows = {
  sales: [
    { ...at, naxt: 600, humo: 200, uzkard: 100, click: 100, qora_kassa: 70, uyga_pul: 200 },
    { sana: '2026-12-04', branch_id: 'b', naxt: 30 },
  ],
  returns: [],
  expenses: [{ ...at, miqdor: 100, turi: 'Transport', source: 'branch' }],
  supplierRows: [
    { ...at, miqdor: 300, tur: 'qarz' },
    { sana: '2026-12-03', branch_id: null, miqdor: 5000, tur: 'tolov', payment_source: 'director' },
  ],
  payouts: [],
  srogSales: [],
}

test('the main figures of a period', () => {
  const totals = computeDashboardTotals(rows)
  expect(totals).toMatchObject({ turnover: 1230, grossProfit: 205, expense: 100, netProfit: 105, goodsIncoming: 300, salesTotal: 1300 })
  expect(totals.marginPct).toBeCloseTo(8.54)
})

test('the branches side by side, each with its own markup', () => {
  const returns = [{ sana: '2026-12-05', branch_id: 'c', summa: 40 }]
  const branches = computeBranchFinance({ ...rows, returns }, [{ id: 'a', nom: 'Chilonzor' }], (id) => (id === 'b' ? 0 : 100))
  expect(branches.map(({ id, name, turnover, netProfit }) => [id, name, turnover, netProfit])).toEqual([
    ['a', 'Chilonzor', 1200, 500],
    ['b', '—', 30, 0],
    ['c', '—', 0, -20],
  ])
})

test.each([
  [62, '05.12'],
  [63, '12.2026'],
  [400, '12.2026'],
  [401, '2026'],
])('%i days have points such as %s', (days, label) => {
  const from = addDays('2026-12-31', 1 - days)
  expect(computeFinanceTrend(rows, { from, to: '2026-12-31' }).at(-1)?.label).toBe(label)
})

test('the period before is as long', () => {
  expect(previousEqualPeriod({ from: '2026-03-01', to: '2026-03-15' })).toEqual({ from: '2026-02-14', to: '2026-02-28' })
})
