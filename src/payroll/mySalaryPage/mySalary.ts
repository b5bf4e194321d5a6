import { type DayKey, daysBetween } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { tashkentDate } from '#/core/tashkent'
import { isOwed, salaryCycleStatus } from '../salaryBoard'
import type { SalaryRead } from './mySalaryQueries'

export type OwnSession = SalaryRead['sessions'][number]

/** The days in Tashkent on which somebody came, each with its sessions in their order. A night belongs to the day on which it began. */
export function sessionsByDay(sessions: readonly OwnSession[]): ReadonlyMap<DayKey, OwnSession[]> {
  const inOrder = [...sessions].sort((a, b) => Date.parse(a.keldim_vaqt) - Date.parse(b.keldim_vaqt))
  return groupBy(inOrder, ({ keldim_vaqt }) => tashkentDate(keldim_vaqt))
}

/** A phone that was silent for longer may have been anywhere. */
const LONGEST_GAP_MS = 10 * 60_000

/** How long somebody was in the branch's work area. */
export function insideRadiusMinutes(logs: readonly { created_at: string; is_inside_radius: boolean }[]): number {
  const inOrder = logs
    .map(({ created_at, is_inside_radius }) => ({ at: Date.parse(created_at), is_inside_radius }))
    .sort((a, b) => a.at - b.at)
  const inside = inOrder.reduce((total, { at }, position) => {
    const previous = inOrder[position - 1]
    const gap = previous?.is_inside_radius ? at - previous.at : 0
    return gap <= LONGEST_GAP_MS ? total + gap : total
  }, 0)
  return Math.floor(inside / 60_000)
}

const CYCLE_DAYS = 30

/** The days of a cycle that have begun. The 31st of a month earns nothing more. */
export function elapsedCycleDays(start: DayKey, today: DayKey): number {
  return Math.min(CYCLE_DAYS, Math.max(0, daysBetween(start, today) + 1))
}

export type MyCycleView = ReturnType<typeof viewCycles>[number]

/** The cycles with what was paid and worked in them, in the order given. */
export function viewCycles({ cycles, payments, bonuses, terms }: SalaryRead, sessions: ReadonlyMap<DayKey, OwnSession[]>, today: DayKey) {
  const paymentsByCycle = groupBy(payments, (payment) => payment.cycle_id)
  const datedBonuses = bonuses.map(({ amount, created_at }) => ({ amount, day: tashkentDate(created_at) }))
  return cycles.map(({ id, cycle_no, kind, cycle_start: start, cycle_end: end, base_salary, marked_paid }) => {
    const isInside = (day: DayKey) => start <= day && day <= end
    const own = paymentsByCycle.get(id) ?? []
    const attended = [...sessions].filter(([day]) => isInside(day))
    const base = toAmount(base_salary)
    const jarima = sumMoney(own.map((payment) => payment.jarima))
    const gross = sumMoney(own.map((payment) => payment.jami_maosh))
    const state = salaryCycleStatus({ start, end, base, jarima, gross, marked_paid }, today)
    return {
      ...{ id, cycle_no, kind, start, end, base, jarima },
      ushlanma: sumMoney(own.map((payment) => payment.loan_deduction)),
      bonus: sumMoney(datedBonuses.filter(({ day }) => isInside(day)).map(({ amount }) => amount)),
      worked: attended.length,
      sessions: attended.flatMap(([, ofDay]) => ofDay),
      paid: state.paid,
      remaining: state.remaining,
      status: state.status,
      isOwed: isOwed(state, end, terms.since),
      len: state.length > 0 ? state.length : CYCLE_DAYS,
    }
  })
}

/** The cycle of today, or the newest one. */
export const findCurrentCycle = (cycles: readonly MyCycleView[], today: DayKey): MyCycleView | undefined =>
  cycles.find(({ start, end }) => start <= today && today <= end) ?? cycles[0]

/** How far a cycle has come, and what it has earned by now. */
export function cycleProgress({ start, len, base }: MyCycleView, today: DayKey) {
  const elapsed = Math.min(len, elapsedCycleDays(start, today))
  return { elapsed, earned: Math.round((base * elapsed) / len) }
}
