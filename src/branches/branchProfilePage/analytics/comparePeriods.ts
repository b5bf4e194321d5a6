import { type DateRange, type DayKey, formatYmd, periodStart } from '#/core/days'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { addMonths, currentMonth, type YearMonth } from '#/core/ui/yearMonth'

/** Months count from 0, quarters from 1. */
export type ComparePeriod =
  { kind: 'month'; year: number; month: number } | { kind: 'quarter'; year: number; quarter: number } | { kind: 'year'; year: number }

export type ComparedPeriods = { a: ComparePeriod; b: ComparePeriod }

export function comparePeriodLabel(period: ComparePeriod): string {
  if (period.kind === 'month') return `${MONTH_NAMES[period.month]} ${period.year}`
  return period.kind === 'quarter' ? `Q${period.quarter} ${period.year}` : `${period.year}-yil`
}

export function comparePeriodRange(period: ComparePeriod): DateRange {
  const { year } = period
  const first = period.kind === 'month' ? period.month : period.kind === 'quarter' ? (period.quarter - 1) * 3 : 0
  const months = { month: 1, quarter: 3, year: 12 }[period.kind]
  return { from: formatYmd(new Date(year, first)), to: formatYmd(new Date(year, first + months, 0)) }
}

const monthPeriod = (month: YearMonth): ComparePeriod => ({ kind: 'month', ...month })

type ComparePreset = { label: string } & ComparedPeriods

export function comparePresets(now = currentMonth()): [ComparePreset, ...ComparePreset[]] {
  const { year, month } = now
  const quarter = Math.floor(month / 3) + 1
  const lastQuarter = quarter === 1 ? { year: year - 1, quarter: 4 } : { year, quarter: quarter - 1 }
  return [
    { label: "Bu oy vs O'tgan oy", a: monthPeriod(now), b: monthPeriod(addMonths(now, -1)) },
    { label: "Bu oy vs O'tgan yil shu oy", a: monthPeriod(now), b: monthPeriod({ year: year - 1, month }) },
    { label: "Bu chorak vs O'tgan chorak", a: { kind: 'quarter', year, quarter }, b: { kind: 'quarter', ...lastQuarter } },
    { label: "Bu yil vs O'tgan yil", a: { kind: 'year', year }, b: { kind: 'year', year: year - 1 } },
  ]
}

/** The heat map shows the present month and the two before it. */
export const heatmapStart = (today: DayKey): DayKey => {
  const [year, month] = periodStart('month', today).split('-').map(Number)
  return formatYmd(new Date(year ?? 0, (month ?? 1) - 3))
}

/** All days that the analytics need. */
export function loadRange({ a, b }: ComparedPeriods, today: DayKey): DateRange {
  const ranges = [comparePeriodRange(a), comparePeriodRange(b), { from: heatmapStart(today), to: today }]
  return {
    from: ranges.map(({ from }) => from).sort()[0] ?? today,
    to:
      ranges
        .map(({ to }) => to)
        .sort()
        .at(-1) ?? today,
  }
}
