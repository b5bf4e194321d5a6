import { expect, test } from 'vitest'
import { addDays } from '#/core/days'
import { computeBranchFinance, computeDashboardTotals, computeFinanceTrend, type FinancePeriodData, movementsOf } from './dashboardFigures'
import { previousEqualPeriod } from './financeFilter'

const at = { sana: '2026-12-05', branch_id: 'a' }
const data: FinancePeriodData = {
  sales: [
    { ...at, naxt: 600, humo: 200, uzkard: 100, click: 100, qora_kassa: 70, uyga_pul: 200, ortiqcha_summa: 5000 },
    { sana: '2026-12-04', branch_id: 'b', naxt: 30 },
  ],
  expenses: [
    { ...at, miqdor: 100, turi: 'Transport', source: 'branch' },
    { ...at, miqdor: 40, turi: 'Maosh', source: 'branch' },
    { ...at, miqdor: 9, turi: 'supplier_payment', source: 'branch' },
    { ...at, miqdor: 5000, turi: 'Ijara', source: 'director' },
    { ...at, miqdor: 5000, turi: 'supplier_expense', source: 'branch' },
  ],
  supplier: [
    { ...at, miqdor: 11, tur: 'tolov', payment_source: 'uyga' },
    { ...at, miqdor: 5000, tur: 'tolov', payment_source: 'director' },
    { ...at, miqdor: 300, tur: 'qarz', payment_source: 'director' },
    { ...at, miqdor: 5000, tur: 'qaytarish', payment_source: null },
  ],
  motiv: [{ ...at, amount: 3 }],
  srog: [{ sana: '2026-12-05', branch_id: null, amount: 2 }],
}

/** The same on a day before the cut-over. */
const dated = <Row extends { sana: string }>(rows: readonly Row[]) => rows.map((row) => ({ ...row, sana: '2026-09-09' }))
const earlier: FinancePeriodData = {
  sales: dated(data.sales),
  expenses: dated(data.expenses),
  supplier: dated(data.supplier),
  motiv: dated(data.motiv),
  srog: dated(data.srog),
}

test('each day counts its turnover by the rule of its time, and neither surplus nor the director’s money enters', () => {
  const after = computeDashboardTotals(data)
  expect(after).toMatchObject({ turnover: 1230, grossProfit: 205, expense: 100, netProfit: 105, goodsIncoming: 300, salesTotal: 1300 })
  expect(after.marginPct).toBeCloseTo(8.54)
  const before = computeDashboardTotals(earlier, 0)
  expect(before).toMatchObject({ turnover: 1230 + 70 + 100 + 40 + 11 + 3 + 2, grossProfit: 0, netProfit: -100 })
  expect(computeDashboardTotals({ ...earlier, supplier: [] }).turnover).toBe(before.turnover - 11 + 9)
  expect(computeDashboardTotals({ ...data, sales: [...data.sales, ...earlier.sales] }).turnover).toBe(1230 + 1300)
})

test('trend and branches add up to the figures of the whole period', () => {
  const { turnover, expense, netProfit } = computeDashboardTotals(data)
  const movements = movementsOf(data)
  for (const rows of [computeFinanceTrend(movements, { from: '2026-12-01', to: '2026-12-31' }), computeBranchFinance(movements, [])]) {
    const sum = (of: 'turnover' | 'expense' | 'netProfit') => rows.reduce((total, row) => total + row[of], 0)
    expect([sum('turnover'), sum('expense'), sum('netProfit')]).toEqual([turnover, expense, netProfit])
  }
})

test('before the cut-over the branches count both kinds of payments to distributors', () => {
  const branches = computeBranchFinance(movementsOf(earlier), [{ id: 'a', nom: 'Chilonzor' }], (id) => (id === 'a' ? 0.5 : 0))
  expect(branches.map(({ id, name, turnover, netProfit }) => [id, name, turnover, netProfit])).toEqual([
    ['a', 'Chilonzor', 1433, 616.5],
    ['b', '—', 30, 0],
    ['none', '—', 2, 0],
  ])
})

test.each([
  [62, '05.12'],
  [63, '12.2026'],
  [400, '12.2026'],
  [401, '2026'],
])('%i days have points such as %s', (days, label) => {
  const from = addDays('2026-12-31', 1 - days)
  expect(computeFinanceTrend(movementsOf(data), { from, to: '2026-12-31' }).at(-1)?.label).toBe(label)
})

test('the period before is as long', () => {
  expect(previousEqualPeriod({ from: '2026-03-01', to: '2026-03-15' })).toEqual({ from: '2026-02-14', to: '2026-02-28' })
})
