import { expect, it } from 'vitest'
import { computeBranchAnalytics } from './branchAnalytics'
import { comparePeriodRange, comparePresets, loadRange } from './comparePeriods'
import { findInsights } from './insights'

const sale = (sana: string, naxt: number, user_id = 'a') => {
  return { sana, naxt, humo: 0, uzkard: 0, click: null, user_id, created_at: `${sana}T09:30:00Z` }
}
const september = comparePeriodRange({ kind: 'month', year: 2026, month: 8 })
const august = comparePeriodRange({ kind: 'month', year: 2026, month: 7 })

it('compares the month so far with the whole month before', () => {
  const sales = [sale('2026-08-31', 310), sale('2026-09-01', 100), sale('2026-09-10', 400), sale('2026-09-10', 100, 'b')]
  const earned = { a: { turnover: 600, realExpense: 50, netProfit: 50 }, b: { turnover: 310, realExpense: 20, netProfit: 32 } }
  const metrics = computeBranchAnalytics(sales, earned, september, august, '2026-09-10')
  expect(metrics).toMatchObject({
    aTotal: 600,
    bTotal: 310,
    avgA: 60,
    avgB: 10,
    profitA: 50,
    expDelta: 30,
    activeUsers: 2,
    todayTotal: 500,
  })
  expect(metrics.topDays).toEqual([
    { sana: '2026-09-10', value: 500 },
    { sana: '2026-09-01', value: 100 },
  ])
  expect(metrics.compare).toHaveLength(31)
  expect([metrics.compare[9], metrics.compare[10], metrics.compare[30]]).toEqual([
    { idx: 10, a: 500, b: 0 },
    { idx: 11, a: null, b: 0 },
    { idx: 31, a: null, b: 310 },
  ])
  expect(metrics.heatmap.at(0)).toEqual({ sana: '2026-07-01', value: 0, ratio: 0 })
  expect(metrics.heatmap.at(-1)).toEqual({ sana: '2026-09-10', value: 500, ratio: 1 })
})

it('offers periods that reach over the turn of the year', () => {
  const presets = comparePresets({ year: 2026, month: 0 })
  expect(presets.map(({ b }) => comparePeriodRange(b))).toEqual([
    { from: '2025-12-01', to: '2025-12-31' },
    { from: '2025-01-01', to: '2025-01-31' },
    { from: '2025-10-01', to: '2025-12-31' },
    { from: '2025-01-01', to: '2025-12-31' },
  ])
  expect(loadRange(presets[0], '2026-01-05')).toEqual({ from: '2025-11-01', to: '2026-01-31' })
})

const day = { sana: '2026-09-05', value: 1_500_000 }
const quiet = {
  isRunning: false,
  delta: 0,
  expDelta: 0,
  peakHour: '00h',
  bestDay: undefined,
  worstDay: undefined,
  profitA: 0,
  turnoverA: 0,
}

it.each([
  [{}, ['Savdo barqaror (+0.0%).']],
  [{ delta: 5 }, ['Savdo barqaror (+5.0%).']],
  [{ delta: 12.345 }, ['A savdosi Bga nisbatan 12.3% oshgan — yaxshi trend.']],
  [{ delta: -7.06 }, ['A savdosi Bga nisbatan 7.1% kamaygan — diqqat talab qiladi.']],
  [{ expDelta: -2500 }, ['Savdo barqaror (+0.0%).', "Xarajat kamaygan (3K so'm tejaldi)."]],
  [{ bestDay: day, worstDay: day }, ['Savdo barqaror (+0.0%).', "Eng kuchli kun: 05 Sep (1.5M so'm)."]],
  [{ profitA: 1_500_000, turnoverA: 10_000_000 }, ['Savdo barqaror (+0.0%).', 'Foyda marjasi: 15.0%.']],
  [{ isRunning: true, delta: -96, expDelta: -5 }, []],
  [{ profitA: -1, turnoverA: 10 }, ['Savdo barqaror (+0.0%).', "A zarar: 1 so'm. Xarajatlarni qayta ko'rib chiqing."]],
])('remarks on %o', (metrics, remarks) => {
  const texts = findInsights({ ...quiet, ...metrics }, 'A', 'B').map(({ text }) => text)
  expect(texts.filter((text) => !text.includes('eng aktiv soat'))).toEqual(remarks)
})
