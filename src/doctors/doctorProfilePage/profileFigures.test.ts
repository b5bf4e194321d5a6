import { expect, it } from 'vitest'
import { commitmentStatus, exceeds } from './doctorBonus'
import { periodFigures, productProgress } from './profileFigures'
import type { DoctorBonusCommitment, DoctorBonusPayment } from './profileQuery'

const payment = (amount: number, day: string, more: Partial<DoctorBonusPayment> = {}): DoctorBonusPayment => ({
  id: `${amount} ${day}`,
  amount,
  sales_count: 0,
  sana: day,
  transaction_date: day,
  izoh: null,
  type: null,
  commitment_id: null,
  ...more,
})
const commitment = (id: string, amount: number, transaction_date: string) =>
  ({ id, amount, transaction_date, izoh: null }) as DoctorBonusCommitment

it('calls a commitment paid when half a so‘m is left', () => {
  const statuses = [-5, 0, 99_999.4, 99_999.5, 120_000].map((paid) => commitmentStatus(100_000, paid))
  expect(statuses).toEqual(['open', 'open', 'partial', 'paid', 'paid'])
  expect([10_000.9, 11_000].map((amount) => exceeds(amount, 10_000.4))).toEqual([false, true])
})

it('counts payments by their own day, and commitments until they are paid, on whatever day', () => {
  const payments = [
    payment(70, '2026-05-20', { type: 'manual_bonus' }),
    payment(40, '2026-05-10', { type: 'commitment_payment', commitment_id: 'april' }),
    payment(30, '2026-05-01'),
    payment(25, '2026-04-30', { type: 'commitment_payment', commitment_id: 'may' }),
  ]
  const commitments = [
    commitment('may', 100, '2026-05-02'),
    commitment('april', 40, '2026-04-02'),
    commitment('last year', 500, '2025-12-28'),
  ]
  const figures = periodFigures({ payments, commitments }, { from: '2026-05-01', to: '2026-05-31' })
  expect(figures).toMatchObject({ total: 140, prescription: 30, manual: 70, promised: 600, paid: 25, remaining: 575 })
  expect(figures.commitments.map(({ id, pct, status }) => [id, pct, status])).toEqual([
    ['may', 25, 'partial'],
    ['last year', 0, 'open'],
  ])
})

it('counts the units that were paid for a product, also when each earns more today', () => {
  const payments = [
    payment(30_000, '2026-05-01', { izoh: "Linex × 3 (10 000 so'm/dona)" }),
    payment(40_000, '2026-05-01', { izoh: "Linex Forte × 2 (20 000 so'm/dona)" }),
    payment(45_000, '2026-05-01', { izoh: 'linex forte uchun', type: 'manual_bonus' }),
  ]
  const products = ['linex ', 'Linex Forte'].map((product_name) => ({ product_name, bonus_per_unit: 15_000, target_quantity: 5 }))
  expect(products.map((product) => productProgress(product, payments, products))).toEqual([
    { earned: 30_000, sold: 3, target: 5, remaining: 2, pct: 60 },
    { earned: 85_000, sold: 5, target: 5, remaining: 0, pct: 100 },
  ])
})
