import { addDays, type DayKey, dayAndMonth, daysBetween, formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { MONTH_NAMES } from '#/core/ui/calendarNames'

type Amount = number | string | null

export type BoardEmployee = {
  user_id: string
  ism: string
  branch_id: string | null
  branch_nom: string | null
  /** The salary that he has now. */
  baza: Amount
  hired_at: string | null
  /** Since when he has an account; older backends don't say it. */
  account_since?: DayKey
  first_att: DayKey | null
}

/** What decides the state of a pay cycle. Both its days count. */
type PayCycle = {
  start: DayKey
  end: DayKey
  base: Amount
  jarima?: Amount
  /** Paid so far, with what was withheld. */
  gross?: Amount
  /** The business says that it is paid, without money in the books. */
  marked_paid?: boolean | null
}

export type BoardCycle = PayCycle & {
  id: string
  user_id: string
  kind: 'cycle30' | 'month'
  cycle_no: number
  worked_days: DayKey[]
  /** Paid, and begun more than a year ago: the board leaves its worked days out, and `readWorkedDays` brings them. */
  is_old?: boolean
  paid_days: DayKey[]
  ushlanma: Amount
  bonus: Amount
  marked_by_name: string | null
  marked_at: string | null
  note: string | null
}

export type BoardLoan = { user_id: string; loan_id: string; qoldiq: Amount }
export type SalaryBoardAnswer = { today: DayKey; employees: BoardEmployee[]; cycles: BoardCycle[]; loans: BoardLoan[] }

export const SALARY_STATUS_LABELS = {
  unpaid: "To'lanmagan",
  partial: 'Qisman',
  full: "To'langan",
  marked: 'Belgilangan',
  nobase: 'Maosh belgilanmagan',
} as const

export type CycleStatus = keyof typeof SALARY_STATUS_LABELS
export type CycleState = ReturnType<typeof salaryCycleStatus>

// Cycles -------------------------------------------------------------------------------------------------------------------

/** Every day of the cycle. */
export function cycleDays({ start, end }: Pick<PayCycle, 'start' | 'end'>): DayKey[] {
  return Array.from({ length: Math.max(0, daysBetween(start, end) + 1) }, (_, index) => addDays(start, index))
}

/** "Mart 2026", or "3-davr · 05.01–03.02.2026" for thirty days from the hire day on. */
export function cycleLabel({
  kind,
  start,
  end,
  cycle_no,
}: Pick<BoardCycle, 'start' | 'end' | 'cycle_no'> & { kind?: string | null }): string {
  if (kind === 'month') return `${MONTH_NAMES[Number(start.slice(5, 7)) - 1]} ${start.slice(0, 4)}`
  return `${cycle_no}-davr · ${dayAndMonth(start)}–${formatDateDmy(end)}`
}

/** Half a so'm is a matter of rounding. `covers_wage` in `payroll_cycles.sql` is its twin. */
export const coversWage = (paid: number, due: number): boolean => paid + 0.5 >= due

export function salaryCycleStatus(cycle: PayCycle, today: DayKey) {
  const base = toAmount(cycle.base)
  const due = Math.max(0, sumMoney([base, -toAmount(cycle.jarima)]))
  const paid = toAmount(cycle.gross)
  const length = daysBetween(cycle.start, cycle.end) + 1
  const status = findStatus(cycle, base, due, paid)
  return {
    due,
    paid,
    remaining: status === 'marked' || status === 'nobase' ? 0 : Math.max(0, sumMoney([due, -paid])),
    overpaid: base > 0 ? Math.max(0, sumMoney([paid, -due])) : 0,
    status,
    ended: cycle.end < today,
    current: cycle.start <= today && today <= cycle.end,
    length,
    /** A fine lowers what is due, not what a day is worth. */
    dayRate: length > 0 ? base / length : 0,
  }
}

function findStatus({ marked_paid }: PayCycle, base: number, due: number, paid: number): CycleStatus {
  if (marked_paid) return 'marked'
  if (base <= 0) return 'nobase'
  if (coversWage(paid, due)) return 'full'
  return paid > 0 ? 'partial' : 'unpaid'
}

export const isOpenCycle = ({ status }: Pick<CycleState, 'status'>): boolean => status === 'unpaid' || status === 'partial'

/** Whether wages are owed for a period. What ended before its employee had an account was paid before these books began. */
export const isOwed = (st: Pick<CycleState, 'status' | 'ended'>, end: DayKey, accountSince: DayKey = ''): boolean =>
  st.ended && isOpenCycle(st) && end >= accountSince

// Board --------------------------------------------------------------------------------------------------------------------

export type BoardStatus = 'unpaid' | 'partial' | 'full' | 'nobase' | 'current'
export type RatedCycle = BoardCycle & { st: CycleState }

export type SalaryBoardRow = {
  emp: BoardEmployee
  /** The newest first. */
  cycles: RatedCycle[]
  status: BoardStatus
  currentCycle: RatedCycle | null
  /** Those that are to be paid now, the newest first. */
  owed: RatedCycle[]
  /** Of the cycles that have ended: the running one is not due yet. */
  debt: number
  overpaid: number
  totalPaid: number
  unpaidCount: number
  loan: number
  loanId: string | null
}

/** The employees who have a cycle, in the order of the answer. */
export function buildSalaryBoard({ today, employees, cycles, loans }: SalaryBoardAnswer): SalaryBoardRow[] {
  const cyclesByUser = groupBy(cycles, (cycle) => cycle.user_id)
  const loansByUser = groupBy(loans, (loan) => loan.user_id)
  return employees.flatMap((emp) => {
    const own = cyclesByUser.get(emp.user_id)
    return own ? rateEmployee(emp, own, loansByUser.get(emp.user_id) ?? [], today) : []
  })
}

function rateEmployee(emp: BoardEmployee, own: readonly BoardCycle[], loans: readonly BoardLoan[], today: DayKey): SalaryBoardRow {
  const cycles = own.map((cycle) => ({ ...cycle, st: salaryCycleStatus(cycle, today) })).sort((a, b) => daysBetween(a.start, b.start))
  const ended = cycles.filter((cycle) => cycle.st.ended)
  const currentCycle = cycles.find((cycle) => cycle.st.current) ?? null
  return {
    emp,
    cycles,
    status: findBoardStatus(ended, currentCycle),
    currentCycle,
    owed: cycles.filter(({ st, end }) => isOwed(st, end, emp.account_since)),
    debt: sumMoney(ended.map((cycle) => cycle.st.remaining)),
    overpaid: sumMoney(cycles.map((cycle) => cycle.st.overpaid)),
    totalPaid: sumMoney(cycles.map((cycle) => cycle.st.paid)),
    unpaidCount: ended.filter(({ st }) => isOpenCycle(st)).length,
    loan: sumMoney(loans.map((loan) => loan.qoldiq)),
    loanId: loans[0]?.loan_id ?? null,
  }
}

function findBoardStatus(ended: readonly RatedCycle[], currentCycle: RatedCycle | null): BoardStatus {
  const statuses = ended.map((cycle) => cycle.st.status)
  if (statuses.includes('unpaid')) return 'unpaid'
  if (statuses.includes('partial')) return 'partial'
  // The salary was entered later: nobody knows what he should have got.
  if (statuses.every((status) => status === 'nobase') && ended.some(({ st }) => st.paid === 0)) return 'nobase'
  return ended.length > 0 || (currentCycle?.st.paid ?? 0) > 0 ? 'full' : 'current'
}

/** Of the running cycle only the days that have begun are earned. */
const earnedIn = ({ st, start }: RatedCycle, today: DayKey): number => Math.round(st.dayRate * (daysBetween(start, today) + 1))

/** What of a cycle somebody has earned until today and not been paid. */
export const unpaidIn = (cycle: RatedCycle, today: DayKey): number =>
  Math.min(cycle.st.remaining, Math.max(0, earnedIn(cycle, today) - cycle.st.paid))

/** The same of all his cycles. */
export const unpaidSoFar = ({ owed, currentCycle }: Pick<SalaryBoardRow, 'owed' | 'currentCycle'>, today: DayKey): number =>
  sumMoney([...owed, ...(currentCycle ? [currentCycle] : [])].map((cycle) => unpaidIn(cycle, today)))

/** What of the running cycle somebody was paid for days that are still to come. */
export const paidAhead = ({ currentCycle }: Pick<SalaryBoardRow, 'currentCycle'>, today: DayKey): number =>
  currentCycle ? Math.max(0, sumMoney([currentCycle.st.paid, -earnedIn(currentCycle, today)])) : 0

// Month --------------------------------------------------------------------------------------------------------------------

const CLOSED: readonly CycleStatus[] = ['full', 'marked', 'nobase']

/** The cycles that end in the month (1 to 12), and what earlier ones have left open. */
export function salaryMonthSummary(rows: readonly SalaryBoardRow[], year: number, month: number) {
  const monthKey = `${year}-${String(month).padStart(2, '0')}`
  const cycles = rows.flatMap((row) => row.cycles)
  const counted = cycles.filter((cycle) => cycle.end.startsWith(monthKey)).map((cycle) => cycle.st)
  const owed = cycles.filter((cycle) => cycle.end < monthKey && cycle.st.remaining > 0)

  const inBooks = counted.filter((state) => state.status !== 'marked')
  const due = sumMoney(inBooks.map((state) => state.due))
  const paid = sumMoney(inBooks.map((state) => state.paid))
  const fullCount = counted.filter((state) => CLOSED.includes(state.status)).length
  const isClosed = counted.length > 0 && fullCount === counted.length
  return {
    due,
    paid,
    remaining: sumMoney(counted.map((state) => state.remaining)),
    overpaid: sumMoney(counted.map((state) => state.overpaid)),
    marked: counted.length - inBooks.length,
    cycles: counted.length,
    fullCount,
    percent: due > 0 ? Math.min(100, Math.round((paid / due) * 100)) : isClosed ? 100 : 0,
    prevDebt: sumMoney(owed.map((cycle) => cycle.st.remaining)),
    prevDebtUsers: new Set(owed.map((cycle) => cycle.user_id)).size,
  }
}

export type MonthSalaryTotals = ReturnType<typeof salaryMonthSummary>
