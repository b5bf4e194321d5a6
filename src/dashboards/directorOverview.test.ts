/*
 * Checks the figures of the director's home: which days a period and its predecessor span, how
 * sales become takings per branch or per day, and what is said of each branch. Sales pass through
 * `addUpSales` first, since the sums, the branches and the trend all work on its totals. Moments
 * are fixed, so results do not hang on the day of the run.
 */
import { expect, test } from 'vitest'
import {
  addUpSales,
  buildTrend,
  describeBranches,
  isOfNow,
  overviewPeriodRange,
  previousPeriodRange,
  sumReserves,
  sumTakings,
  turnoverChange,
} from './directorOverview'

/**
 * The offset is Tashkent's, so the month cases hold in whatever zone the tests run.
 */
const at = (moment: string) => new Date(`${moment}+05:00`)

// 31 March is cut back to 28 February but keeps its clock time in the cut-off. In January the
// month before lies in the previous year.
test.each([
  ['a shorter month', '2026-03-31T14:05:09', { from: '2026-02-01', to: '2026-02-28', cutoff: '2026-02-28T14:05:09.000+05:00' }],
  ['January', '2026-01-15T00:00:00', { from: '2025-12-01', to: '2025-12-15', cutoff: '2025-12-15T00:00:00.000+05:00' }],
  ['a leap year', '2028-03-30T09:00:00.007', { from: '2028-02-01', to: '2028-02-29', cutoff: '2028-02-29T09:00:00.007+05:00' }],
])('a month is compared with the same stretch of the one before: %s', (_, now, expected) => {
  expect(previousPeriodRange('month', at(now))).toEqual(expected)
})

test('a year is compared with the one before, all time with nothing', () => {
  // Built from local parts, because the year goes by the device's clock. 29 February is cut back
  // to the 28th.
  expect(previousPeriodRange('year', new Date(2028, 1, 29, 12))).toEqual({ from: '2027-01-01', to: '2027-02-28' })
  expect(previousPeriodRange('all')).toBeUndefined()
  expect(overviewPeriodRange('all', new Date(2028, 1, 29))).toEqual({ from: '2000-01-01', to: '2028-02-29', label: 'Barcha davr' })
})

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
  // Counts as 100 + 20 + 3 + 4 + 5 + 6 = 138; the surplus of 999 would stand out in any sum that
  // took it in.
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
  const sales = [{ branch_id: 'b', sana: '2026-12-02', naxt: 900 }, { branch_id: 'b', sana: '2026-12-03', naxt: 100 }, sale]
  const branches = [branch('a', 50, 'vali'), branch('b', 80), branch('c', 0)]
  // The 5000 belongs to a branch that is not in the list, so the reserves are 10 + 70.
  const reserves = [
    { branch_id: 'a', current_balance: 10 },
    { branch_id: 'b', current_balance: 70 },
    { branch_id: 'closed', current_balance: 5000 },
  ]
  // vali is both appointed and a manager by role, yet must appear once and ahead of ali; olim's
  // role keeps him out.
  const staff = [person('ali', 'menejer', 'a'), person('olim', 'xodim', 'a'), person('vali', 'menejer', 'a')]
  const takings = addUpSales(sales, 'branch_id')
  expect(sumTakings(takings)).toBe(1138)
  expect(sumReserves(branches, reserves)).toBe(80)
  const described = describeBranches(branches, reserves, takings, staff)
  expect(described.map(({ ratingRank, asset, sales }) => [ratingRank, asset, sales])).toEqual([
    [2, 10, 138],
    [1, 70, 1000],
    [null, 0, 0],
  ])
  expect(described[0]?.managers?.map(({ ism }) => ism)).toEqual(['vali', 'ali'])
  // Reads that are not there give undefined rather than 0 or an empty list.
  expect(describeBranches(branches, reserves)[0]).toMatchObject({ asset: 10, sales: undefined, managers: undefined })

  // Thirty days including today begin on 2 December, so the sale of that day just falls inside.
  const trend = buildTrend(addUpSales(sales, 'sana'), '2026-12-31')
  expect(trend).toHaveLength(30)
  expect([trend[0], trend.at(-1)]).toEqual([
    { date: '2026-12-02', label: '02.12', value: 900 },
    { date: '2026-12-31', label: '31.12', value: 138 },
  ])
})

test('takings that were kept belong to their own month', () => {
  // Only the start is kept for comparison: it stays the same all month and changes on 1 January.
  const kept = { period: 'month', from: '2026-12-01' } as const
  expect(isOfNow(kept, at('2026-12-31T12:00:00'))).toBe(true)
  expect(isOfNow(kept, at('2027-01-01T12:00:00'))).toBe(false)
})

// With nothing before, or a zero that cannot be divided by, there is no percentage.
test.each([
  [150, 100, 50],
  [50, 100, -50],
  [50, 0, undefined],
  [50, undefined, undefined],
])('a turnover of %j after %j', (turnover, previous, expected) => {
  expect(turnoverChange(turnover, previous)).toBe(expected)
})
