import { expect, test } from 'vitest'
import { channelTotals, compareMonths, computePeriodFigures, describeFigures, type PaymentSale, periodRange } from './analyticsFigures'

const sale = (sana: string, amount: number, branch_id = 'a'): PaymentSale => ({
  id: `${sana} ${branch_id}`,
  sana,
  branch_id,
  created_at: `${sana}T10:00:00Z`,
  amount,
})
const today = '2026-12-27' // a Sunday
const sales = [
  sale('2026-12-28', 1000), // dated ahead
  sale('2026-12-27', 70, 'gone'),
  sale('2026-12-27', 30),
  sale('2026-12-21', 100, 'b'),
  sale('2026-12-20', 60),
  sale('2026-11-30', 40),
  sale('2026-11-30', 0, 'empty'),
]
const names = new Map([
  ['a', 'Chilonzor'],
  ['b', 'Yunusobod'],
])

test('running totals: a week begins on Monday, and only the last one counts a sale dated ahead', () => {
  expect(channelTotals(sales, today)).toEqual({ today: 100, week: 200, month: 260, quarter: 300, year: 300, all: 1300 })
})

test('the figures of a period and what is said of them', () => {
  const figures = computePeriodFigures(sales, periodRange('all', today), names)
  expect(figures.series.map(({ label, value }) => [label, value])).toEqual([
    ['30 Noy', 40],
    ['20 Dek', 60],
    ['21 Dek', 100],
    ['27 Dek', 100],
  ])
  expect(figures.shares.map(({ name, total }) => [name, total])).toEqual([
    ['Chilonzor', 130],
    ['Yunusobod', 100],
    ['Noma’lum', 70],
  ])
  expect(figures.weekdays).toEqual([140, 0, 0, 0, 0, 0, 160])
  expect(describeFigures(figures, compareMonths(sales, '2026-11-01', '2026-12-01'), '2027-01-01')).toEqual([
    "Chilonzor filiali joriy davrda eng yuqori tushum keltirdi — 130 so'm.",
    'Noyabr 2026 oyi Dekabr 2026 oyiga nisbatan 96.8% pasaydi.',
    "Pik nuqta: 21 Dek kuni — 100 so'm.",
    "Davrning o'rtacha kunlik tushumi: 75 so'm.",
    'Top 3 filial umumiy tushumning 100% ini tashkil etadi.',
  ])
  const beside = describeFigures(figures, compareMonths(sales, '2026-11-01', '2026-12-01'), '2026-11-30').join()
  expect(beside, 'November still runs').not.toContain('nisbatan')
})

test('without sales nothing is said, and a month after an empty one has grown by all of itself', () => {
  const figures = computePeriodFigures([], periodRange('today', today), names)
  expect(describeFigures(figures, compareMonths([], '2026-12-01', '2026-11-01'), today)).toEqual([])
  expect(compareMonths(sales, '2026-11-01', '2026-10-01')).toMatchObject({ difference: 40, percent: 100 })
})
