import { addDays, type DateRange, type DayKey, daysBetween } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { formatShortAmount } from '#/core/numberFormat'
import { computeFinanceTotals, type FinanceRows, type FinanceTotals } from '#/finance/financeTotals'
import type { SaleValues } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'
import { heatmapStart } from './comparePeriods'

type Sale = SaleValues & { sana: DayKey; created_at: string | null; user_id: string }

/** "1.2M", "-3K", "950" */
export const compactSum = (value: number) => formatShortAmount(value, { wholeThousands: true })

/** By how many percent `a` is above `b`. */
export function percentChange(a: number, b: number): number {
  if (b !== 0) return ((a - b) / Math.abs(b)) * 100
  return a !== 0 ? 100 : 0
}

const isIn = ({ from, to }: DateRange, day: DayKey) => day >= from && day <= to
const dayCount = ({ from, to }: DateRange) => daysBetween(from, to) + 1

type Earned = Pick<FinanceTotals, 'turnover' | 'realExpense' | 'netProfit'>

/** Out of the rows of a longer time. */
export function earnedIn(
  { sales, returns, expenses, supplierRows, payouts, srogSales }: FinanceRows,
  range: DateRange,
  ustama: number,
): Earned {
  const within = <Row extends { sana: DayKey }>(rows: readonly Row[]) => rows.filter(({ sana }) => isIn(range, sana))
  const rows = { sales: within(sales), returns: within(returns), expenses: within(expenses), supplierRows: within(supplierRows) }
  return computeFinanceTotals({ ...rows, payouts: within(payouts), srogSales: within(srogSales) }, ustama)
}

/** Period A against period B. A row counts in both where they overlap. */
export function computeBranchAnalytics(
  sales: readonly Sale[],
  earned: { a: Earned; b: Earned },
  a: DateRange,
  b: DateRange,
  today: DayKey,
) {
  const totals = new Map([...groupBy(sales, ({ sana }) => sana)].map(([day, own]) => [day, salesRegisterTotal(own)]))
  const totalOn = (day: DayKey) => totals.get(day) ?? 0
  const salesOfA = sales.filter(({ sana }) => isIn(a, sana))
  const [daysA, daysB] = [dayCount(a), dayCount(b)]
  const [aTotal, bTotal] = [salesRegisterTotal(salesOfA), salesRegisterTotal(sales.filter(({ sana }) => isIn(b, sana)))]
  const [aExp, bExp] = [earned.a.realExpense, earned.b.realExpense]

  const byHour = groupBy(salesOfA, ({ created_at }) => (created_at ? new Date(created_at).getHours() : -1))
  const hourly = Array.from({ length: 24 }, (_, hour) => ({
    hour: `${String(hour).padStart(2, '0')}h`,
    value: salesRegisterTotal(byHour.get(hour) ?? []),
  }))
  const bestDays = [...totals]
    .filter(([day, total]) => isIn(a, day) && total !== 0)
    .sort(([day, total], [otherDay, otherTotal]) => otherTotal - total || (day < otherDay ? -1 : 1))
    .map(([sana, value]) => ({ sana, value }))

  const firstDay = heatmapStart(today)
  const heatDays = Array.from({ length: daysBetween(firstDay, today) + 1 }, (_, index) => addDays(firstDay, index))
  const hottest = Math.max(1, ...heatDays.map(totalOn))
  const todaysSales = sales.filter(({ sana }) => sana === today)
  const elapsed = Math.min(daysA, Math.max(1, daysBetween(a.from, a.to < today ? a.to : today) + 1))

  return {
    isRunning: elapsed < daysA,
    aTotal,
    bTotal,
    todayTotal: totalOn(today),
    delta: bTotal > 0 ? ((aTotal - bTotal) / bTotal) * 100 : aTotal > 0 ? 100 : 0,
    aExp,
    bExp,
    turnoverA: earned.a.turnover,
    profitA: earned.a.netProfit,
    profitB: earned.b.netProfit,
    expDelta: sumMoney([aExp, -bExp]),
    activeUsers: new Set(todaysSales.map(({ user_id }) => user_id)).size,
    lastSaleAt: sales.reduce<string | null>((last, { created_at }) => (created_at && created_at > (last ?? '') ? created_at : last), null),
    /** Day by day; nothing where a period is over or has not come so far. */
    compare: Array.from({ length: Math.max(daysA, daysB) }, (_, index) => {
      const [dayA, dayB] = [addDays(a.from, index), addDays(b.from, index)]
      return { idx: index + 1, a: dayA > a.to || dayA > today ? null : totalOn(dayA), b: dayB > b.to ? null : totalOn(dayB) }
    }),
    hourly,
    peakHour: hourly.reduce((peak, one) => (one.value > peak.value ? one : peak)).hour,
    topDays: bestDays.slice(0, 5),
    bestDay: bestDays[0],
    worstDay: bestDays.at(-1),
    heatmap: heatDays.map((sana) => ({ sana, value: totalOn(sana), ratio: totalOn(sana) / hottest })),
    avgA: aTotal / elapsed,
    avgB: bTotal / daysB,
  }
}

export type BranchAnalytics = ReturnType<typeof computeBranchAnalytics>
