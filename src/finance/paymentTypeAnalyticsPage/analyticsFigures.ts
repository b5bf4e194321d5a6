import { addDays, type DateRange, type DayKey, parseYmd, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { monthAndYear, SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { FINANCE_PRESETS, type FinancePreset, financePresetRange } from '../financePresets'

/** What one sale brought into the channel. */
export type PaymentSale = { id: string; sana: DayKey; branch_id: string; created_at: string; amount: number }

/** A named period, or own days. */
export type AnalyticsPeriod = FinancePreset | 'all' | DateRange

export const ANALYTICS_PERIODS = [...FINANCE_PRESETS, { value: 'all', label: 'Jami' }] as const

export function periodRange(period: AnalyticsPeriod, today: DayKey): DateRange {
  if (typeof period === 'object') return period
  return period === 'all' ? { from: '2020-01-01', to: today } : financePresetRange(period, today)
}

const sumSales = (sales: readonly PaymentSale[]) => sumMoney(sales.map(({ amount }) => amount))
const inRange = (sales: readonly PaymentSale[], { from, to }: DateRange) => sales.filter(({ sana }) => from <= sana && sana <= to)

/** The running totals. The last one counts every sale, also one dated ahead. */
export function channelTotals(sales: readonly PaymentSale[], today: DayKey) {
  const sumOf = (preset: FinancePreset) => sumSales(inRange(sales, financePresetRange(preset, today)))
  return {
    today: sumOf('today'),
    week: sumOf('week'),
    month: sumOf('month'),
    quarter: sumOf('quarter'),
    year: sumOf('year'),
    all: sumSales(sales),
  }
}

/** "05 Iyn" */
export const dayLabel = (day: DayKey) => `${day.slice(8)} ${SHORT_MONTH_NAMES[Number(day.slice(5, 7)) - 1]}`

export type BranchShare = { id: string; name: string; total: number; percent: number }
type PeriodFigures = ReturnType<typeof computePeriodFigures>

const LATEST_ENTRIES = 12

export function computePeriodFigures(sales: readonly PaymentSale[], range: DateRange, branchNames: ReadonlyMap<string, string>) {
  const rows = inRange(sales, range)
  const series = [...groupBy(rows, ({ sana }) => sana)]
    .map(([sana, ofDay]) => ({ sana, label: dayLabel(sana), value: sumSales(ofDay) }))
    .sort((a, b) => (a.sana < b.sana ? -1 : 1))
  const total = sumSales(rows)
  const highest = Math.max(...series.map(({ value }) => value))

  const branches = [...groupBy(rows, ({ branch_id }) => branch_id)]
    .map(([id, ofBranch]) => ({ id, name: branchNames.get(id) ?? 'Noma’lum', total: sumSales(ofBranch) }))
    .filter((branch) => branch.total > 0)
    .sort((a, b) => b.total - a.total)
  const shareTotal = sumMoney(branches.map((branch) => branch.total))
  const shares: BranchShare[] = branches.map((branch) => ({ ...branch, percent: (branch.total / shareTotal) * 100 }))

  return {
    total,
    series,
    peak: series.find(({ value }) => value === highest),
    /** Of the days that have sales. */
    average: series.length > 0 ? total / series.length : 0,
    shares,
    /** From Monday on. */
    weekdays: Array.from({ length: 7 }, (_, day) => sumSales(rows.filter(({ sana }) => (parseYmd(sana).getDay() + 6) % 7 === day))),
    latest: rows.toSorted((a, b) => b.created_at.localeCompare(a.created_at)).slice(0, LATEST_ENTRIES),
  }
}

/** A month is named by its first day. */
export type MonthComparison = ReturnType<typeof compareMonths>

export function compareMonths(sales: readonly PaymentSale[], monthA: DayKey, monthB: DayKey) {
  const sumOf = (month: DayKey) => sumSales(sales.filter(({ sana }) => periodStart('month', sana) === month))
  const [a, b] = [sumOf(monthA), sumOf(monthB)]
  const difference = sumMoney([a, -b])
  return { monthA, monthB, a, b, difference, percent: b > 0 ? (difference / b) * 100 : a > 0 ? 100 : 0 }
}

export const previousMonth = (month: DayKey): DayKey => periodStart('month', addDays(month, -1))
export const monthInWords = (month: DayKey): string => monthAndYear(parseYmd(month))

/** What stands out, in sentences. */
export function describeFigures({ shares, series, peak, average }: PeriodFigures, months: MonthComparison, today: DayKey): string[] {
  const [first, second, third] = shares
  const { monthA, monthB, a, b, percent } = months
  const remarks: string[] = []
  if (first) remarks.push(`${first.name} filiali joriy davrda eng yuqori tushum keltirdi — ${fmtSom(first.total)}.`)
  // A month that still runs has less than a whole one: that says nothing.
  const lower = a < b ? monthA : monthB
  if (b > 0 && lower !== periodStart('month', today)) {
    const change = `${Math.abs(percent).toFixed(1)}% ${percent >= 0 ? "o'sdi" : 'pasaydi'}`
    remarks.push(`${monthInWords(monthA)} oyi ${monthInWords(monthB)} oyiga nisbatan ${change}.`)
  }
  if (peak && series.length > 2) remarks.push(`Pik nuqta: ${peak.label} kuni — ${fmtSom(peak.value)}.`)
  if (average > 0) remarks.push(`Davrning o'rtacha kunlik tushumi: ${fmtSom(average)}.`)
  if (first && second && third) {
    const topThree = first.percent + second.percent + third.percent
    remarks.push(`Top 3 filial umumiy tushumning ${topThree.toFixed(0)}% ini tashkil etadi.`)
  }
  return remarks
}
