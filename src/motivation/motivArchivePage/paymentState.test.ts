import { expect, test } from 'vitest'
import { archivePaymentState, paymentBadge } from './paymentState'

test.each([
  { earned: 100, returned: 0, paid: 100, state: 'paid', badge: "🟢 To'liq to'langan" },
  { earned: 100, returned: 0, paid: 40, state: 'partial', badge: '🟠 Qisman' },
  { earned: 100, returned: 0, paid: 0, state: 'unpaid', badge: "🔴 To'lanmagan" },
  { earned: 0, returned: 0, paid: 0, state: 'unpaid', badge: '—' },
  { earned: 100, returned: 130, paid: 20, state: 'partial', badge: "🟢 To'liq to'langan" },
])('$earned earned, $returned returned, $paid paid: $state, $badge', ({ earned, returned, paid, state, badge }) => {
  const rows = {
    sales: [{ quantity: 1, bonus_amount: earned }],
    returns: [{ returned_quantity: 1, returned_bonus: returned }],
    payouts: [{ amount: paid }],
  }
  expect(archivePaymentState(rows)).toBe(state)
  expect(paymentBadge(rows).label).toBe(badge)
})
