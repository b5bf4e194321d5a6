import { expect, test } from 'vitest'
import {
  addUpSales,
  buildDirectorOverview,
  overviewPeriodRange,
  previousPeriodRange,
  stillHolds,
  toTakings,
  turnoverChange,
} from './directorOverview'

const at = (moment: string) => new Date(`${moment}+05:00`)

test.each([
  ['a shorter month', '2026-03-31T14:05:09', { from: '2026-02-01', to: '2026-02-28', cutoff: '2026-02-28T14:05:09.000+05:00' }],
  ['January', '2026-01-15T00:00:00', { from: '2025-12-01', to: '2025-12-15', cutoff: '2025-12-15T00:00:00.000+05:00' }],
  ['a leap year', '2028-03-30T09:00:00.007', { from: '2028-02-01', to: '2028-02-29', cutoff: '2028-02-29T09:00:00.007+05:00' }],
])('a month is compared with the same stretch of the one before: %s', (_, now, expected) => {
  expect(previousPeriodRange('month', at(now))).toEqual(expected)
})

test('a year is compared with the one before, all time with nothing', () => {
  expect(previousPeriodRange('year', new Date(2028, 1, 29, 12))).toEqual({ from: '2027-01-01', to: '2027-02-28' })
  expect(previousPeriodRange('all')).toBeUndefined()
  expect(overviewPeriodRange('all', new Date(2028, 1, 29))).toEqual({ from: '2000-01-01', to: '2028-02-29', label: 'Barcha davr' })
})

const now = new Date(2026, 11, 31, 12)
const branch = (id: string, rating_score: number, manager_user_id: string | null = null) => ({
  id,
  nom: id,
  rating_score,
  manager_user_id,
})
const person = (user_id: string, role: 'menejer' | 'xodim', branch_id: string) => ({
  user_id,
  ism: user_id,
  avatar_url: null,
  role,
  branch_id,
})

test('the overview of a chain', () => {
  const sale = {
    branch_id: 'a',
    sana: '2026-12-31',
    naxt: 100,
    humo: 20,
    uzkard: 3,
    click: 4,
    qora_kassa: 5,
    uyga_pul: 6,
    ortiqcha_summa: 999,
  }
  const earlier = { branch_id: 'b', sana: '2026-12-02', naxt: 1000 }
  const overview = buildDirectorOverview(
    {
      branches: [branch('a', 50, 'vali'), branch('b', 80), branch('c', 0)],
      reserves: [
        { branch_id: 'a', current_balance: 10 },
        { branch_id: 'b', current_balance: 70 },
        { branch_id: 'closed', current_balance: 5000 },
      ],
      sales: addUpSales([{ ...earlier, naxt: 900 }, { ...earlier, sana: '2026-12-03', naxt: 100 }, sale], '2026-12-31'),
      previousSales: [toTakings({ ...earlier, naxt: 500 })],
      trendSales: [earlier, sale].map(toTakings),
      expenses: [{ miqdor: 7 }, { miqdor: 8 }],
      staff: [person('ali', 'menejer', 'a'), person('olim', 'xodim', 'a'), person('vali', 'menejer', 'a')],
    },
    'month',
    now,
  )
  expect(overview).toMatchObject({
    totalAssets: 80,
    turnover: 1138,
    prevTurnover: 500,
    todaySales: 138,
    todayExpense: 15,
    periodLabel: 'Bu oy',
  })
  expect(overview.assetBranches.map(({ id }) => id)).toEqual(['b', 'a', 'c'])
  expect(overview.branches.map(({ ratingRank, sales }) => [ratingRank, sales])).toEqual([
    [2, 138],
    [1, 1000],
    [null, 0],
  ])
  expect(overview.branches[0]?.managers.map(({ ism }) => ism)).toEqual(['vali', 'ali'])
  expect(overview.trend).toHaveLength(30)
  expect([overview.trend[0], overview.trend.at(-1)]).toEqual([
    { date: '2026-12-02', label: '02.12', value: 1000 },
    { date: '2026-12-31', label: '31.12', value: 138 },
  ])

  expect(stillHolds(overview, now)).toEqual({ today: true, period: true })
  expect(stillHolds(overview, new Date(2027, 0, 1, 12))).toEqual({ today: false, period: false })
  expect(stillHolds({ ...overview, today: '2026-12-30' }, now)).toEqual({ today: false, period: true })
})

test.each([
  [150, 100, 50],
  [50, 100, -50],
  [50, 0, undefined],
  [50, undefined, undefined],
])('a turnover of %j after %j', (turnover, previous, expected) => {
  expect(turnoverChange(turnover, previous)).toBe(expected)
})
