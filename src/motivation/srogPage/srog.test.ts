/*
 * Checks the calculations on quick sales: days left, bonus, progress, filtering, key figures, the
 * best and the ranking. The cases share one small set of campaigns, sales and branches, so
 * changing an amount or an order there alters the expected results of several tests. The functions
 * are called directly with plain objects, and the time is passed in, so neither a backend nor the
 * clock matters.
 */
import { expect, test } from 'vitest'
import { type SrogCampaign, type SrogSale, srogBonus, srogDaysLeft, srogProgress } from './srogCampaign'
import {
  campaignsInView,
  noSrogFilters,
  type SrogFilters,
  type SrogViewer,
  salesInView,
  srogBest,
  srogFigures,
  srogRanking,
} from './srogFigures'

// The end date is read as midnight UTC, which is 05:00 in Tashkent. At 04:59 on the 9th one day
// and a minute remain, rounded up to 2; at 05:00 exactly 1 is left. Just under a day past the end
// still gives 0.
test.each([
  ['2026-09-09T04:59', 2],
  ['2026-09-09T05:00', 1],
  ['2026-09-10T05:00', 0],
  ['2026-09-11T04:59', 0],
  ['2026-09-11T05:01', -1],
])('at %s in Tashkent the quick sale until 10 September has %i days left', (time, days) => {
  // `toBe` tells 0 from -0, so this also covers the "+ 0" in srogDaysLeft.
  expect(srogDaysLeft('2026-09-10', Date.parse(`${time}:00+05:00`))).toBe(days)
})

test('a half so’m of bonus rounds up, and a quick sale whose goods were all moved away has sold nothing', () => {
  // 1% of 150 is 1.5 and becomes 2.
  expect([srogBonus(1_000_000, 10), srogBonus(150, 1)]).toEqual([100_000, 2])
  expect(srogProgress({ total_amount: 0, remaining_amount: 0 })).toBe(0)
  expect(srogProgress({ total_amount: 200, remaining_amount: 50 })).toBe(75)
})

/**
 * The casts let the records carry only the fields that the tested functions read.
 */
const campaigns = [
  { id: 'siroplar', branch_id: 'a', status: 'active', total_amount: 100, remaining_amount: 40 },
  { id: 'kremlar', branch_id: 'b', status: 'completed', total_amount: 50, remaining_amount: 0 },
] as SrogCampaign[]
const sale = (user_id: string, branch_id: string, campaign_id: string, amount: number, sana: string) =>
  ({ user_id, branch_id, campaign_id, amount, bonus_amount: amount / 10, sana }) as SrogSale
/**
 * Ali's two sales of 30 beat Vali's 50 only when both count, so the tests can tell a sum from a
 * largest single sale.
 */
const sales = [
  sale('ali', 'a', 'siroplar', 30, '2026-09-10'),
  sale('vali', 'b', 'kremlar', 50, '2026-09-09'),
  sale('ali', 'a', 'siroplar', 30, '2026-09-08'),
]
/**
 * Nodira manages two branches, and 'c' has no sales: her sum must cover several branches and cope
 * with an empty one.
 */
const branches = [
  { id: 'a', nom: 'A', manager_user_id: 'lola' },
  { id: 'b', nom: 'B', manager_user_id: 'nodira' },
  { id: 'c', nom: 'C', manager_user_id: 'nodira' },
]
const director: SrogViewer = { role: 'direktor', branchId: null, userId: 'aziza' }

// After the viewer and his filters come the campaign ids and the sale amounts expected, both in
// order. Choosing a manager, an employee or days narrows the sales but leaves both campaigns in
// view.
test.each<[string, SrogViewer, Partial<SrogFilters>, string, string]>([
  ['the director sees all', director, {}, 'siroplar kremlar', '30 50 30'],
  ['a branch', director, { branch: 'b' }, 'kremlar', '50'],
  ['a manager’s branches', director, { manager: 'nodira' }, 'siroplar kremlar', '50'],
  ['an employee', director, { employee: 'ali' }, 'siroplar kremlar', '30 30'],
  ['a campaign', director, { campaign: 'kremlar' }, 'kremlar', '50'],
  ['days', director, { from: '2026-09-09', to: '2026-09-09' }, 'siroplar kremlar', '50'],
  ['a manager sees his branch', { role: 'menejer', branchId: 'a', userId: 'lola' }, { branch: 'b' }, 'siroplar', '30 30'],
  ['an employee all campaigns, but his own sales', { role: 'xodim', branchId: 'a', userId: 'vali' }, {}, 'siroplar kremlar', '50'],
])('in view: %s', (_name, viewer, part, shownCampaigns, amounts) => {
  const filters = { ...noSrogFilters, ...part }
  expect(campaignsInView(campaigns, filters, viewer).map(({ id }) => id)).toEqual(shownCampaigns.split(' '))
  expect(salesInView(sales, filters, viewer, branches).map(({ amount }) => amount)).toEqual(amounts.split(' ').map(Number))
})

test('counts what is in view, and what is the user’s own of all', () => {
  // The view lacks Ali's sale of 8 September, yet his own figures are 60 and 6, as they come from
  // the full list.
  const view = { campaigns, sales: sales.slice(0, 2) }
  expect(srogFigures(view, { campaigns, sales }, 'ali')).toEqual({
    remaining: 40,
    activeCount: 1,
    sold: 80,
    total: 150,
    bonus: 8,
    ownSold: 60,
    ownBonus: 6,
    completedCount: 1,
  })
})

test('names the best, the first of equals, and without any sale only a manager', () => {
  expect(srogBest(sales.slice(0, 2), branches)).toEqual({
    branch: { id: 'b', amount: 50 },
    manager: { id: 'nodira', amount: 50 },
    seller: { id: 'vali', amount: 50 },
    campaign: { id: 'kremlar', amount: 50 },
  })
  // Managers are grouped from the branches and not from the sales, so Lola, the first, is named
  // even with 0.
  const none = { id: null, amount: 0 }
  expect(srogBest([], branches)).toEqual({ branch: none, manager: { id: 'lola', amount: 0 }, seller: none, campaign: none })
  expect(srogRanking(sales)).toEqual([
    { userId: 'ali', amount: 60, bonus: 6, count: 2 },
    { userId: 'vali', amount: 50, bonus: 5, count: 1 },
  ])
})
