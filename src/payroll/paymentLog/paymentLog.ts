import { queryOptions, replaceEqualDeep } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { withTimeout } from '#/core/backend/requests'
import { type DateRange, type DayKey, isValidIsoDate } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { addMonths, currentMonth, monthRange } from '#/core/ui/yearMonth'
import { cycleLabel } from '../salaryBoard'

type Answer = Database['public']['Functions']['salary_payment_log']['Returns'][number]
type Optional =
  'days_count' | 'cycle_id' | 'cycle_kind' | 'cycle_start' | 'cycle_end' | 'cycle_no' | 'paid_by_name' | 'source' | 'source_branch_nom'
/** One payment with its cycle, who paid, and whose money it was. */
export type SalaryLogRow = Omit<Answer, Optional> & { [Field in Optional]: Answer[Field] | null }

export const PAGE_ROWS = 40

// Reading ------------------------------------------------------------------------------------------------------------------

type LogFilters = { userId: string | null; branchId: string | null; month: string; limit: number }

/** The newest payments, up to the limit. One more is asked for: it tells whether there are others. */
export const paymentLogQuery = ({ limit, ...filters }: LogFilters) =>
  queryOptions({
    queryKey: queryKeys.salary('payment-log', filters, limit),
    queryFn: async () => {
      const { from, to } = monthBounds(filters.month)
      const args = { _user: filters.userId, _branch: filters.branchId, _from: from, _to: to, _limit: limit + 1, _offset: 0 }
      const { data } = await withTimeout(backendClient.rpc('salary_payment_log', args).throwOnError())
      return { rows: (data as SalaryLogRow[]).slice(0, limit), hasMore: data.length > limit }
    },
    // A longer list begins with the rows that stand there. Those of another employee or branch would pass for his.
    placeholderData: (shown, query) => (replaceEqualDeep(query?.queryKey[2], filters) === query?.queryKey[2] ? shown : undefined),
    staleTime: 0,
  })

const ALL_TIME = 'all'

/** "2026-12" as its first and last day. */
export function monthBounds(month: string): { [Bound in keyof DateRange]: DayKey | null } {
  if (!isValidIsoDate(`${month}-01`)) return { from: null, to: null }
  const [year = 0, number = 1] = month.split('-').map(Number)
  return monthRange({ year, month: number - 1 })
}

const MONTHS_BACK = 13

/** All time, this month and those before it. */
export function listMonthOptions(now: Date) {
  const months = Array.from({ length: MONTHS_BACK + 1 }, (_, back) => addMonths(currentMonth(now), -back))
  return [
    { value: ALL_TIME, label: 'Barcha vaqt' },
    ...months.map(({ year, month }) => ({
      value: `${year}-${String(month + 1).padStart(2, '0')}`,
      label: `${MONTH_NAMES[month]} ${year}`,
    })),
  ]
}

// Showing ------------------------------------------------------------------------------------------------------------------

export const sumPayments = (rows: readonly SalaryLogRow[]) => ({
  gross: sumMoney(rows.map((row) => row.jami_maosh)),
  cash: sumMoney(rows.map((row) => row.paid_amount)),
  withheld: sumMoney(rows.map((row) => row.loan_deduction)),
})

const nameMonth = ({ oy, yil }: SalaryLogRow) => `${MONTH_NAMES[oy - 1]} ${yil}`

function nameCycle({ cycle_kind: kind, cycle_start: start, cycle_end: end, cycle_no }: SalaryLogRow): string | undefined {
  return kind && start && end ? cycleLabel({ kind, start, end, cycle_no: cycle_no ?? 0 }) : undefined
}

export const describePeriod = (row: SalaryLogRow): string => nameCycle(row) ?? nameMonth(row)

/** The payments of one employee by the cycle for which they were. */
export function groupByCycle(rows: readonly SalaryLogRow[]) {
  const groups = groupBy(rows, (row) => row.cycle_id ?? `oy-${row.yil}-${row.oy}`)
  return [...groups].map(([key, own]) => ({
    key,
    label: own.map((row) => nameCycle(row) ?? `${nameMonth(row)} (davrga bog'lanmagan)`)[0],
    sum: sumMoney(own.map((row) => row.jami_maosh)),
    rows: own,
  }))
}

export function nameSource({ source, source_branch_nom }: SalaryLogRow): string {
  return source === 'director' ? 'Direktor kassasi' : source_branch_nom || 'Filial'
}

// Correcting ---------------------------------------------------------------------------------------------------------------

export const CORRECTED_AMOUNTS = {
  jami_maosh: 'Jami maosh (xarajat)',
  loan_deduction: 'Qarzdan ushlash',
  paid_amount: "Naqd to'lov",
  bonus: 'Bonus',
  jarima: 'Jarima',
} as const

export type CorrectedField = keyof typeof CORRECTED_AMOUNTS
export type Amounts = Record<CorrectedField, number>

export function readAmounts(entry: Record<CorrectedField, number | string>): Amounts {
  const { jami_maosh, loan_deduction, paid_amount, bonus, jarima } = entry
  return {
    jami_maosh: toAmount(jami_maosh),
    loan_deduction: toAmount(loan_deduction),
    paid_amount: toAmount(paid_amount),
    bonus: toAmount(bonus),
    jarima: toAmount(jarima),
  }
}

/** What is handed out follows the wage and what is withheld of it, until it is typed itself. */
export function correctAmounts(stored: Amounts, typed: Partial<Record<CorrectedField, string>>): Amounts {
  const amounts = readAmounts({ ...stored, ...typed })
  if (typed.paid_amount !== undefined) return amounts
  const handedOut = [stored.paid_amount, amounts.jami_maosh, -stored.jami_maosh, stored.loan_deduction, -amounts.loan_deduction]
  return { ...amounts, paid_amount: Math.max(0, sumMoney(handedOut)) }
}

/** Whether a payment that gets another day counts for another pay cycle: only an advance does, and none for certain days. */
export function changesCycle({ payment_type, days_count, pay_date, cycle_start, cycle_end }: SalaryLogRow, day: DayKey): boolean {
  if (payment_type !== 'avans' || days_count || !cycle_start || !cycle_end) return false
  return pay_date <= cycle_end && (day < cycle_start || day > cycle_end)
}

/** The first mistake of a correction, or ''. */
export function findCorrectionMistake({ jami_maosh, loan_deduction, paid_amount }: Amounts): string {
  if (Math.min(jami_maosh, loan_deduction, paid_amount) < 0) return "Qiymatlar manfiy bo'lmasligi kerak"
  return loan_deduction > jami_maosh ? 'Qarz ushlash jami maoshdan oshib ketdi' : ''
}
