import { expect, it } from 'vitest'
import { findUnpaidQuickSales } from './quickSaleBonus'

const sales = [
  { sana: '2026-08-20', bonus_amount: 30_000 },
  { sana: '2026-08-23', bonus_amount: 100_000 },
]
const given = (amount: number, note: string | null, day = '2026-08-23') => ({ amount, note, created_at: `${day}T12:00:00+05:00` })

it.each([
  ['nothing was given', [], { amount: 130_000, since: '2026-08-20', others: 0 }],
  ['the first sale was paid', [given(30_000, 'Muddati yaqin tovarlar')], { amount: 100_000, since: '2026-08-23', others: 0 }],
  ['a part was paid', [given(40_000, 'Muddati yaqin tovarlar, avans')], { amount: 90_000, since: '2026-08-23', others: 0 }],
  ['all was paid', [given(130_000, 'Muddati yaqin tovarlar')], undefined],
  [
    'somebody gave it by hand',
    [given(5000, 'Bayram', '2026-08-19'), given(100_000, 'srog'), given(30_000, null)],
    { amount: 130_000, since: '2026-08-20', others: 130_000 },
  ],
])('knows what is owed for quick sales when %s', (_, bonuses, unpaid) => {
  expect(findUnpaidQuickSales(sales, bonuses)).toEqual(unpaid)
})
