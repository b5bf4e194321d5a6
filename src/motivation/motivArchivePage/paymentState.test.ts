/*
 * Checks the two views of how far a campaign is paid: the state a filter goes by and the badge on
 * a card. They differ on purpose in some cases, so each case states both.
 */
import { expect, test } from 'vitest'
import { archivePaymentState, paymentBadge } from './paymentState'

// In the last case 100 - 130 leaves -30 earned, so the filter does not say `paid`, and the 20 paid
// make it `partial`. Nobody is owed anything, so the badge says fully paid.
test.each([
  { earned: 100, returned: 0, paid: 100, state: 'paid', badge: "🟢 To'liq to'langan" },
  { earned: 100, returned: 0, paid: 40, state: 'partial', badge: '🟠 Qisman' },
  { earned: 100, returned: 0, paid: 0, state: 'unpaid', badge: "🔴 To'lanmagan" },
  { earned: 0, returned: 0, paid: 0, state: 'unpaid', badge: '—' },
  { earned: 100, returned: 130, paid: 20, state: 'partial', badge: "🟢 To'liq to'langan" },
])('$earned earned, $returned returned, $paid paid: $state, $badge', ({ earned, returned, paid, state, badge }) => {
  const rows = {
    sales: [{ employee_id: 'a', quantity: 1, bonus_amount: earned }],
    returns: [{ employee_id: 'a', returned_quantity: 1, returned_bonus: returned }],
    payouts: [{ employee_id: 'a', amount: paid }],
  }
  expect(archivePaymentState(rows)).toBe(state)
  expect(paymentBadge(rows).label).toBe(badge)
})

test('what one got too much does not pay another', () => {
  const sales = ['a', 'b'].map((employee_id) => ({ employee_id, quantity: 1, bonus_amount: 100 }))
  // In sum 200 was earned and 200 paid, but b still waits for his 100.
  const rows = { sales, payouts: [{ employee_id: 'a', amount: 200 }] }
  expect([archivePaymentState(rows), paymentBadge(rows).label]).toEqual(['partial', '🟠 Qisman'])
})
