import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DateRange, daysBetween } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'

export const ANALYTICS_PERIODS = [
  { value: 'day', label: 'Kun', days: 1 },
  { value: 'week', label: 'Hafta', days: 7 },
  { value: 'month', label: 'Oy', days: 30 },
  { value: 'year', label: 'Yil', days: 365 },
] as const
export type AnalyticsPeriod = (typeof ANALYTICS_PERIODS)[number]['value']

/** A window of days that ends on the day in UTC, whatever day the clock on the wall shows. */
export function doctorAnalyticsRange(period: AnalyticsPeriod, now: number): DateRange {
  const to = new Date(now).toISOString().slice(0, 10)
  const days = ANALYTICS_PERIODS.find(({ value }) => value === period)?.days ?? 1
  return { from: addDays(to, 1 - days), to }
}

/** `branchId`: none for all branches. */
export const doctorAnalyticsQuery = ({ from, to }: DateRange, branchId: string | null) =>
  queryOptions({
    queryKey: ['doctorAnalytics', from, to, branchId],
    queryFn: async () => {
      const [sales, payments] = await Promise.all([
        fetchAllPages((first, last) => {
          const rows = backendClient.from('doctor_sales').select('product_name, quantity, bonus_amount, sana, payment_status, branch_id')
          const inPeriod = rows.gte('sana', from).lte('sana', to)
          return (branchId ? inPeriod.eq('branch_id', branchId) : inPeriod).order('sana').order('id').range(first, last)
        }),
        fetchAllPages((first, last) => {
          const rows = backendClient.from('doctor_bonus_payments').select('amount, sana, branch_id').eq('is_deleted', false)
          const inPeriod = rows.gte('sana', from).lte('sana', to)
          return (branchId ? inPeriod.eq('branch_id', branchId) : inPeriod).order('id').range(first, last)
        }),
      ])
      return { sales, payments }
    },
    staleTime: 0,
  })

type Records = Awaited<ReturnType<NonNullable<ReturnType<typeof doctorAnalyticsQuery>['queryFn']>>>
type Sale = Pick<Records['sales'][number], 'product_name' | 'quantity' | 'bonus_amount' | 'sana' | 'payment_status'>

const bonusOf = (sales: readonly Sale[]) => sumMoney(sales.map(({ bonus_amount }) => bonus_amount))
const MOST_PRODUCTS = 10

export function analyticsFigures(
  { sales, payments }: { sales: readonly Sale[]; payments: readonly { amount: number }[] },
  { from, to }: DateRange,
) {
  const byDay = groupBy(sales, ({ sana }) => sana)
  const days = Array.from({ length: daysBetween(from, to) + 1 }, (_, day) => addDays(from, day))
  const products = [...groupBy(sales, ({ product_name }) => product_name ?? '')].map(([name, own]) => ({
    name: name || 'Mahsulotsiz',
    bonus: bonusOf(own),
    quantity: sumMoney(own.map(({ quantity }) => quantity)),
  }))
  return {
    total: bonusOf(sales),
    paid: sumMoney(payments.map(({ amount }) => amount)),
    remaining: bonusOf(sales.filter(({ payment_status }) => payment_status === 'pending')),
    prescriptions: sales.filter(({ product_name }) => product_name).length,
    days: days.map((day) => ({ day, bonus: bonusOf(byDay.get(day) ?? []) })),
    products: products.sort((a, b) => b.bonus - a.bonus).slice(0, MOST_PRODUCTS),
  }
}

/** "25k" */
export const axisAmount = (value: number): string => (value >= 1000 ? `${(value / 1000).toFixed(0)}k` : String(value))
