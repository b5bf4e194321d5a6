/*
 * Pins down three things: which status a campaign shows on a given day, how sums follow from
 * grouped sales, returns and payouts, and how long reads are split into ranges. The status cases
 * also fix precedence, as a pause outranks an empty stock but not a stored SOLD_OUT.
 */
import { expect, test, vi } from 'vitest'
import { formatBonus, netBonus, netUnits, paidBonus, returnRate, rowsBy, rowsBySale, unpaidBonus } from './bonusFigures'
import { campaignDisplayStatus } from './campaign'
import { fetchAllMotivationRows } from './motivationBalance'

/**
 * The tests use 2026-09-10 as today, so this campaign is on its last day and still active.
 */
const onSale = { status: 'active', paused_at: null, remaining_quantity: 3, start_date: '2026-09-01', end_date: '2026-09-10' }

test.each([
  ['active', {}],
  ['active', { status: 'pending', start_date: '2026-09-10' }],
  ['pending', { start_date: '2026-09-11' }],
  ['finished', { end_date: '2026-09-09' }],
  ['sold_out', { remaining_quantity: 0 }],
  ['paused', { paused_at: '2026-09-02', remaining_quantity: 0 }],
  ['sold_out', { status: 'SOLD_OUT', paused_at: '2026-09-02' }],
  ['archived', { status: ' Archived ' }],
  ['active', { status: 'finished' }],
])('a campaign is %s: %o', (expected, fields) => {
  expect(campaignDisplayStatus({ ...onSale, ...fields }, '2026-09-10')).toBe(expected)
})

test('counts what was earned, returned and paid, by campaign, employee and sale', () => {
  const sale = { id: 's', campaign_id: 'a', employee_id: 'ali', quantity: 20, bonus_amount: 100.1 }
  const back = { motivation_sale_id: 's', campaign_id: 'a', employee_id: 'ali', returned_quantity: 3, returned_bonus: 30.2 }
  const rows = {
    sales: [sale, { ...sale, id: 't', campaign_id: 'b', employee_id: 'vali' }],
    returns: [back, { ...back, motivation_sale_id: 'elsewhere', campaign_id: 'b' }],
    payouts: [
      { campaign_id: 'a', employee_id: 'ali', amount: 80 },
      { campaign_id: null, employee_id: 'vali', amount: 5 },
    ],
  }
  // For a, 20 - 3 = 17 units and 100.1 - 30.2 = 69.9, less 80 paid gives -10.1. The payout of 5
  // names no campaign, so b has 0 paid.
  const [a = {}, b = {}] = rowsBy('campaign_id', rows).values()
  expect([netUnits(a), netBonus(a), unpaidBonus(a), paidBonus(b)]).toEqual([17, 69.9, -10.1, 0])
  expect(formatBonus(unpaidBonus(a))).toBe('-10.1')
  expect(returnRate(a)).toEqual({ percent: 15, isHigh: true })
  expect(returnRate({})).toEqual({ percent: 0, isHigh: false })
  // Both returns are ali's: 100.1 - 60.4 - 80 = -40.3. For vali, 100.1 - 5 = 95.1.
  expect([...rowsBy('employee_id', rows).values()].map(unpaidBonus)).toEqual([-40.3, 95.1])
  expect(rowsBySale(rows).map(netBonus)).toEqual([69.9, 100.1])
})

test('reads all rows in ranges of 500, or none', async () => {
  const readOf = (count: number, failing = -1) => {
    const range = vi.fn(async (from: number, to: number) =>
      from === failing
        ? { data: null, error: null }
        : { data: Array.from({ length: count }, (_, id) => ({ id })).slice(from, to + 1), error: null },
    )
    return { range, query: () => ({ order: () => ({ range }) }) as unknown as PromiseLike<{ data: { id: number }[]; error: null }> }
  }
  const full = readOf(500)
  expect((await fetchAllMotivationRows(full.query)).data).toHaveLength(500)
  // A full range cannot show that it was the last, so a second, empty one is read.
  expect(full.range.mock.calls).toEqual([
    [0, 499],
    [500, 999],
  ])
  // The second range yields null without an error, and the first 500 rows are given up too.
  await expect(fetchAllMotivationRows(readOf(600, 500).query)).rejects.toThrow('Motivatsiya ma’lumotlarini yuklab bo‘lmadi')
})
