/*
 * Runs amounts typed as text through the payout check, with limits built from a balance of 120,000
 * and open loans of 50,000, and compares the message.
 */
import { expect, test } from 'vitest'
import { findMistake, payoutLimits } from './payBonus'

test.each([
  { method: 'cash', amount: '120000', mistake: '' },
  { method: 'cash', amount: '120001', mistake: "Mavjud bonus: 120,000 so'm" },
  { method: 'debt', amount: '50001', mistake: "Maksimum: 50,000 so'm (bonus va qarz qoldig'i)" },
  { method: 'debt', amount: '0', mistake: 'Miqdorni kiriting' },
] as const)('$amount in $method: "$mistake"', ({ mistake, ...entry }) => {
  expect(findMistake(entry, payoutLimits(120_000, 50_000))).toBe(mistake)
})
