/*
 * Checks the figures made from one employee's own rows: the payment state of a campaign, whether a
 * campaign can be sold from on a given day, the bonus of a month and the sales that can still come
 * back. The cases sit close to the borders, one day or one unit of money apart, so a changed
 * comparison in the tested functions shows up here.
 */
import { expect, test } from 'vitest'
import type { MotivationReturn, MotivationSale } from '../campaign'
import { bonusOfMonth, campaignPayState, returnableSales, saleState } from './ownFigures'

const tally = (bonus_amount: number, returned_bonus: number, amount: number) => ({
  sales: [{ quantity: 1, bonus_amount }],
  returns: [{ returned_quantity: 1, returned_bonus }],
  payouts: [{ amount }],
})

// In the last case 5000 - 1000 = 4000 is left to earn and 5000 was paid, which still reads as
// `paid`.
test.each([
  ['nothing earned', {}, 'none'],
  ['all came back after the payment', tally(5000, 5000, 5000), 'none'],
  ['nothing paid', tally(5000, 0, 0), 'unpaid'],
  ['a part paid', tally(5000, 0, 4999), 'partial'],
  ['more paid than is left', tally(5000, 1000, 5000), 'paid'],
])('%s', (_name, rows, state) => expect(campaignPayState(rows)).toBe(state))

test.each([
  [{}, 'on sale'],
  [{ status: 'pending' as const }, 'on sale'],
  [{ start_date: '2026-09-11' }, 'over'],
  [{ end_date: '2026-09-09' }, 'over'],
  [{ paused_at: '2026-09-10T09:00' }, 'over'],
  [{ paused_at: '2026-09-10T09:00', remaining_quantity: 0 }, 'finished'],
  [{ status: 'payment_pending' as const }, 'finished'],
])('a campaign with %o is %s', (part, state) => {
  // It runs for one day only, the day asked about, so a shift of either date by one day already
  // makes it `over`.
  const campaign = { status: 'active' as const, remaining_quantity: 1, paused_at: null, start_date: '2026-09-10', end_date: '2026-09-10' }
  expect(saleState({ ...campaign, ...part }, '2026-09-10')).toBe(state)
})

const rows = {
  sales: [
    { id: 'a', sana: '2026-09-10', quantity: 3, bonus_amount: 15_000 },
    { id: 'b', sana: '2026-09-01', quantity: 1, bonus_amount: 5000 },
    { id: 'c', sana: '2026-08-31', quantity: 1, bonus_amount: 4000 },
  ] as MotivationSale[],
  returns: [
    { motivation_sale_id: 'a', sana: '2026-09-11', returned_quantity: 2, returned_bonus: 10_000 },
    { motivation_sale_id: 'c', sana: '2026-09-02', returned_quantity: 1, returned_bonus: 4000 },
  ] as MotivationReturn[],
}

test('the month counts what came back in it, and only what is still with the customer can come back', () => {
  // 15 000 + 5000 were sold in September, 10 000 + 4000 came back in it: 6000. Sale c is of August
  // and adds nothing, yet its return counts.
  expect(bonusOfMonth(rows, '2026-09-30')).toBe(6000)
  // Of a, 3 - 2 = 1 unit and 15 000 - 10 000 = 5000 are left; c has 1 - 1 = 0 units and drops out.
  expect(returnableSales(rows).map(({ id, returnable, net_bonus }) => [id, returnable, net_bonus])).toEqual([
    ['a', 1, 5000],
    ['b', 1, 5000],
  ])
})
