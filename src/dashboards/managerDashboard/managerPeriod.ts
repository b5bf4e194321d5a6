import { addDays, type DateRange, type DayKey, formatYmd, parseYmd, todayYmd, yearAgo } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { type ExpenseInput, isAfterCutover, periodProfit, periodTurnover, sumExpenses } from '#/finance/financeCategories'
import type { SaleValues } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'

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

export type BranchRows = {
  sales: readonly SaleValues[]
  expenses: readonly ExpenseInput[]
  supplierPayments: number
  payouts: number
  srogSales: number
}

export type ManagerFigures = ReturnType<typeof managerFigures>

/** What the branch took in and spent. The first day of the period decides by which rules turnover and profit are counted. */
export function managerFigures({ sales, expenses, supplierPayments, payouts, srogSales }: BranchRows, firstDay: DayKey, ustama: number) {
  const sumOf = (column: keyof SaleValues) => sumMoney(sales.map((sale) => toAmount(sale[column])))
  const expensesOf = sumExpenses(expenses)
  const [channels, qoraKassa, uygaPul, ortiqcha] = [
    salesRegisterTotal(sales),
    sumOf('qora_kassa'),
    sumOf('uyga_pul'),
    sumOf('ortiqcha_summa'),
  ]
  const daromad = sumMoney([channels, ortiqcha])
  const xarajat = expensesOf('real_expense')
  const paid = [xarajat, expensesOf('salary'), expensesOf('doctor_bonus'), supplierPayments, payouts, srogSales]
  const jamiSavdo = periodTurnover(firstDay, { channels, surplus: ortiqcha, uygaPul, qoraKassa, paid })
  const sofFoyda = periodProfit(firstDay, { turnover: jamiSavdo, income: daromad, expense: xarajat, ustama })
  // Each of the two rules has its own whole.
  const profitBase = isAfterCutover(firstDay) ? jamiSavdo : daromad
  return { daromad, qoraKassa, uygaPul, ortiqcha, xarajat, jamiSavdo, sofFoyda, profitBase }
}
