import { type DayKey, dayAndMonth, formatYmd } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { cycleLabel, isOwed, salaryCycleStatus } from '#/payroll/salaryBoard'
import type { OwnBonus, OwnClientDebt, OwnCycle, OwnLoan, OwnPayment } from './ownQueries'

export function loanFigures(loans: readonly Pick<OwnLoan, 'miqdor' | 'qoldiq' | 'status'>[]) {
  const borrowed = sumMoney(loans.map((loan) => loan.miqdor))
  const remaining = sumMoney(loans.filter((loan) => loan.status === 'active').map((loan) => loan.qoldiq))
  const repaid = Math.max(0, sumMoney([borrowed, -remaining]))
  return { borrowed, remaining, repaid, percent: borrowed > 0 ? (repaid / borrowed) * 100 : undefined }
}

/** As on the board of wages. */
function rateCycle({ cycle_start: start, cycle_end: end, base_salary: base, marked_paid, paid }: OwnCycle, today: DayKey) {
  const gross = sumMoney(paid.map(({ jami_maosh }) => jami_maosh))
  const jarima = sumMoney(paid.map((payment) => payment.jarima))
  return salaryCycleStatus({ start, end, base, jarima, gross, marked_paid }, today)
}

/** What is still to be paid: of the running cycle, if there is one, and of the earlier ones. */
export function unpaidWages(cycles: readonly OwnCycle[], today: DayKey) {
  const rated = cycles.map((cycle) => ({ ...cycle, st: rateCycle(cycle, today) }))
  const running = cycleOfDay(rated, today)?.st
  const owed = rated.filter(({ st, cycle_end, accountSince }) => isOwed(st, cycle_end, accountSince))
  return {
    running: running?.remaining,
    hasAdvance: (running?.paid ?? 0) > 0,
    earlier: sumMoney(owed.map(({ st }) => st.remaining)),
  }
}

/** What is left to take home once all loans are paid back. `unpaid`: of the salary; all of it as long as no cycle runs. */
export function takeHomeFigures(base: number, owed: number, unpaid = base) {
  const takeHome = Math.max(0, sumMoney([unpaid, -owed]))
  return { takeHome, percent: base > 0 ? (takeHome / base) * 100 : undefined }
}

export function loanState({ status, miqdor, qoldiq }: Pick<OwnLoan, 'miqdor' | 'qoldiq' | 'status'>) {
  if (status !== 'active') return { label: "To'langan", tone: 'success' } as const
  return miqdor - qoldiq > 0 ? ({ label: 'Qisman', tone: 'warning' } as const) : ({ label: 'Berilgan', tone: 'neutral' } as const)
}

/** `month` is "2026-12". */
export function bonusFigures(bonuses: readonly Pick<OwnBonus, 'amount' | 'created_at'>[], month: string) {
  const ofMonth = bonuses.filter((bonus) => formatYmd(new Date(bonus.created_at)).startsWith(month))
  return { month: sumMoney(ofMonth.map((bonus) => bonus.amount)), total: sumMoney(bonuses.map((bonus) => bonus.amount)) }
}

export function clientDebtFigures(debts: readonly OwnClientDebt[]) {
  const open = debts.filter((debt) => debt.status !== 'closed')
  const overdue = open.filter((debt) => debt.status === 'overdue')
  const sumOf = (some: readonly OwnClientDebt[]) => sumMoney(some.map((debt) => debt.remaining_amount))
  return {
    open: { count: open.length, remaining: sumOf(open) },
    overdue: { count: overdue.length, remaining: sumOf(overdue) },
    clients: new Set(debts.map((debt) => debt.client_name)).size,
  }
}

/** The cycles come the newest first. */
const cycleOfDay = <Cycle extends OwnCycle>(cycles: readonly Cycle[], day: DayKey): Cycle | undefined =>
  cycles.find((cycle) => cycle.cycle_start <= day && day <= cycle.cycle_end)

/** The period for which somebody was paid: "3-davr · 05.01–03.02.2026", or "May 2026" when its cycle is not known. */
export function paymentPeriod({ cycle_id, oy, yil }: Pick<OwnPayment, 'cycle_id' | 'oy' | 'yil'>, cycles: readonly OwnCycle[]): string {
  const cycle = cycles.find(({ id }) => id === cycle_id)
  if (!cycle) return `${MONTH_NAMES[oy - 1]} ${yil}`
  return cycleLabel({ kind: cycle.kind, start: cycle.cycle_start, end: cycle.cycle_end, cycle_no: cycle.cycle_no })
}

/** Below the salary: the running cycle and what was paid last. `showAmount` may hide the sum. */
export function salaryPeriodText(
  { cycles, payments, today }: { cycles: readonly OwnCycle[]; payments: readonly OwnPayment[]; today: DayKey },
  showAmount: (amount: number) => string,
): string | undefined {
  const [last] = payments
  const paid = last && showAmount(toAmount(last.jami_maosh))
  const current = cycleOfDay(cycles, today)
  if (current) {
    const days = `Joriy davr: ${dayAndMonth(current.cycle_start)}–${dayAndMonth(current.cycle_end)}`
    return last ? `${days} · oxirgi: ${paid}` : days
  }
  return last && `Oxirgi: ${paymentPeriod(last, cycles)} — ${paid}`
}
