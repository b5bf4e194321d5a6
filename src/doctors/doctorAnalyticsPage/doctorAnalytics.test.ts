import { expect, it } from 'vitest'
import { analyticsFigures, doctorAnalyticsRange } from './doctorAnalytics'

it('shows every day of a window that ends with the day in UTC', () => {
  const now = Date.parse('2026-05-10T02:00:00+05:00')
  expect(doctorAnalyticsRange('day', now)).toEqual({ from: '2026-05-09', to: '2026-05-09' })
  const week = doctorAnalyticsRange('week', now)
  const sale = { product_name: 'Nazivin', quantity: 1, bonus_amount: 300, sana: '2026-05-04', payment_status: 'paid' as const }
  const others = Array.from({ length: 10 }, (_, number) => ({ ...sale, product_name: `Dori ${number}`, bonus_amount: 400 }))
  const sales = [sale, { ...sale, bonus_amount: 200, payment_status: 'pending' as const }, ...others]
  const figures = analyticsFigures({ sales, payments: [{ amount: 70 }] }, week)
  expect(figures).toMatchObject({ total: 4500, paid: 70, remaining: 200, prescriptions: 12 })
  expect(figures.days.map(({ bonus }) => bonus)).toEqual([0, 4500, 0, 0, 0, 0, 0])
  expect(figures.products).toHaveLength(10)
  expect(figures.products[0]).toEqual({ name: 'Nazivin', bonus: 500, quantity: 2 })
})
