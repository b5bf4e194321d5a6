import { type DayKey, daysBetween } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { ProfileLite } from '#/core/query/referenceData'
import { tashkentDate } from '#/core/tashkent'
import { searchFor } from '#/core/textSearch'
import { shiftDateOf } from '#/sales/smena'
import { type DebtEvent, type DebtPeriod, isInDebtPeriod, sumLoans } from '../loans/debtHistory'
import { splitOverLoans } from '../loans/splitOverLoans'
import type { StaffLoan, StaffRepayment } from './debtQueries'

export type StaffDebtEvent = DebtEvent<StaffLoan, StaffRepayment>
/** Everybody by account, also those who have left: they still owe. */
export type People = ReadonlyMap<string, Pick<ProfileLite, 'ism' | 'branch_id' | 'role'>>

export const NO_FILTERS = { employee: 'all', branch: 'all', role: 'all', status: 'all', search: '' }
export type DebtFilters = typeof NO_FILTERS

export function filterLoans(loans: readonly StaffLoan[], filters: DebtFilters, people: People): StaffLoan[] {
  const isFound = searchFor(filters.search)
  return loans.filter((loan) => {
    const borrower = people.get(loan.user_id)
    return (
      (filters.employee === 'all' || loan.user_id === filters.employee) &&
      (filters.branch === 'all' || loan.branch_id === filters.branch) &&
      (filters.role === 'all' || borrower?.role === filters.role) &&
      (filters.status === 'all' || (loan.status === 'paid') === (filters.status === 'paid')) &&
      isFound(borrower?.ism)
    )
  })
}

export type EmployeeDebtGroup = ReturnType<typeof groupEmployeeDebts>[number]

/**
 * The employees of these loans, who owes most first. Their figures count all these loans, while the period narrows the timeline; who has
 * nothing in it is left out. `events` are those of all loans and repayments, the newest first.
 */
export function groupEmployeeDebts(loans: readonly StaffLoan[], events: readonly StaffDebtEvent[], period: DebtPeriod, today: DayKey) {
  const isShown = isInDebtPeriod(period, today)
  const loansByUser = groupBy(loans, (loan) => loan.user_id)
  const shownLoans = new Set(loans.map((loan) => loan.id))
  const ownEvents = events.filter((event) =>
    event.type === 'payment' ? loansByUser.has(event.payment.user_id) : shownLoans.has(event.loan.id),
  )
  const eventsByUser = groupBy(ownEvents, (event) => (event.type === 'payment' ? event.payment.user_id : event.loan.user_id))
  return [...loansByUser]
    .map(([userId, own]) => {
      const history = eventsByUser.get(userId) ?? []
      const paidOn = history.flatMap((event) => (event.type === 'payment' ? event.payment.payment_date || event.payment.created_at : []))
      return {
        userId,
        loans: own,
        ...sumLoans(own),
        timeline: history.filter((event) => isShown(event.day)),
        lastLoan: latest(own.map(shiftDateOf)),
        lastPayment: latest(paidOn),
      }
    })
    .filter((group) => period === 'all' || group.timeline.length > 0)
    .sort((a, b) => b.remaining - a.remaining)
}

const latest = (days: readonly string[]): string => [...days].sort().at(-1) ?? ''

// For the director ------------------------------------------------------------------------------------------------------

const TOP = 3

/** Who owes most, who has borrowed most, who was quickest to pay all back, and how many have. */
export function rankDebtors(groups: readonly EmployeeDebtGroup[]) {
  const firstBy = (field: 'remaining' | 'total') => [...groups].sort((a, b) => b[field] - a[field]).slice(0, TOP)
  const closed = groups.filter((group) => group.remaining === 0 && group.lastPayment)
  const quickest = closed.map((group) => ({ userId: group.userId, days: daysToRepay(group) })).sort((a, b) => a.days - b.days)
  return {
    owing: firstBy('remaining'),
    borrowing: firstBy('total'),
    quickest: quickest.slice(0, TOP),
    closedCount: closed.length,
  }
}

function daysToRepay({ loans, lastPayment }: EmployeeDebtGroup): number {
  const first = loans.at(-1)
  return first ? Math.max(0, daysBetween(tashkentDate(first.created_at), tashkentDate(lastPayment))) : 0
}

// Repaying --------------------------------------------------------------------------------------------------------------

/** Who repays, and the loans on which it is booked. */
export type RepayTarget = {
  userId: string
  branchId: string | null
  totalDebt: number
  totalRemaining: number
  activeLoans: readonly Pick<StaffLoan, 'id' | 'qoldiq' | 'created_at' | 'source'>[]
}

export function findRepayTarget({ userId, loans, total, remaining }: EmployeeDebtGroup, people: People): RepayTarget {
  const activeLoans = loans.filter((loan) => loan.qoldiq > 0)
  const branchId = people.get(userId)?.branch_id ?? activeLoans[0]?.branch_id ?? null
  return { userId, branchId, totalDebt: total, totalRemaining: remaining, activeLoans }
}

/** The parts of a repayment: the oldest loan is paid first. */
export const splitRepayment = (amount: number, { activeLoans }: RepayTarget) =>
  splitOverLoans(
    amount,
    [...activeLoans].sort((a, b) => Date.parse(a.created_at) - Date.parse(b.created_at)),
  )

/** What of it goes back to the director, who had lent his own money, and into no till. */
export const repaidToDirector = (amount: number, target: RepayTarget): number =>
  sumMoney(splitRepayment(amount, target).map(({ loan, part }) => (loan.source === 'director' ? part : 0)))

// Deleting --------------------------------------------------------------------------------------------------------------

/** Without this loan its repayments pay the person's other loans, but no shortage; what these don't take pays none. */
export function repaymentsWithout(loan: StaffLoan, loans: readonly StaffLoan[]): { moved: number; left: number } {
  const paid = loan.debt_source ? 0 : sumMoney([loan.miqdor, -loan.qoldiq])
  const others = loans.filter(({ id, user_id, debt_source }) => id !== loan.id && user_id === loan.user_id && debt_source !== 'kamomad')
  const open = sumMoney(others.map(({ qoldiq }) => qoldiq))
  const moved = Math.min(paid, open)
  return { moved, left: sumMoney([paid, -moved]) }
}

/** What wages or a bonus have paid is corrected with these. */
export const isPaidByHand = ({ source, salary_payment_id }: StaffRepayment): boolean => !source && !salary_payment_id

/** What a person has paid at once may lie on several loans. */
export const wholeRepayment = ({ user_id, created_at }: StaffRepayment, repayments: readonly StaffRepayment[]): number =>
  sumMoney(repayments.filter((part) => part.user_id === user_id && part.created_at === created_at).map(({ amount }) => amount))
