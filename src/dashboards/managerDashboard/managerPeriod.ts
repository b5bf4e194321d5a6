import { addDays, type DateRange, type DayKey, formatYmd, parseYmd, todayYmd, yearAgo } from '#/core/days'
import { sumMoney } from '#/core/money'
import { computeFinanceTotals, type FinanceRows } from '#/finance/financeTotals'

export const MANAGER_PERIODS = [
  { value: '1d', label: 'Bugun' },
  { value: '1w', label: 'Hafta' },
  { value: '1m', label: 'Oy' },
  { value: '1y', label: 'Yil' },
] as const

export type ManagerPeriod = (typeof MANAGER_PERIODS)[number]['value'] | 'custom'

/** Both days count. An own period without an end, or with one before its start, runs to today. */
export function managerPeriodRange(period: ManagerPeriod, customStart?: DayKey, customEnd?: DayKey, today = todayYmd()): DateRange {
  if (period === '1w') return { from: addDays(today, -6), to: today }
  if (period === '1m') return { from: monthAgo(today), to: today }
  if (period === '1y') return { from: formatYmd(yearAgo(parseYmd(today))), to: today }
  if (period === '1d') return { from: today, to: today }
  const from = customStart ?? today
  if (customEnd && customEnd >= from) return { from, to: customEnd }
  if (from > today) return { from, to: from }
  return { from, to: today }
}

/** Or the last day of a month that is too short. */
function monthAgo(today: DayKey): DayKey {
  const [year, month, date] = today.split('-').map(Number) as [number, number, number]
  const daysInMonth = new Date(year, month - 1, 0).getDate()
  return formatYmd(new Date(year, month - 2, Math.min(date, daysInMonth)))
}

export type ManagerFigures = ReturnType<typeof managerFigures>

/** What the branch took in and spent. */
export function managerFigures(rows: FinanceRows, ustama: number) {
  const { daromad, surplus, qoraKassa, uygaPul, realExpense, turnover, netProfit } = computeFinanceTotals(rows, ustama)
  return {
    daromad: sumMoney([daromad, surplus]),
    qoraKassa,
    uygaPul,
    ortiqcha: surplus,
    xarajat: realExpense,
    jamiSavdo: turnover,
    sofFoyda: netProfit,
  }
}
