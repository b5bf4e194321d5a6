import type { Database } from '#/core/backend/database'
import { type DayKey, periodStart } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { tashkentDate, tashkentParts } from '#/core/tashkent'
import { shiftDateOf } from '#/sales/smena'

// What an employee has borrowed and paid back, as one history.

type Tables = Database['public']['Tables']
type LoanFields = Pick<
  Tables['employee_loans']['Row'],
  'id' | 'miqdor' | 'qoldiq' | 'sabab' | 'note' | 'created_at' | 'smena_sana' | 'debt_source' | 'source' | 'status'
>
type RepaymentFields = Pick<Tables['employee_debt_payments']['Row'], 'id' | 'amount' | 'note' | 'payment_date' | 'created_at'>

/** What a line without a note reads. */
export const DEBT_EVENT_NAMES = { initial: "Boshlang'ich qarz", loan: 'Qarz olindi', payment: "Qarz to'landi" } as const

export type DebtEvent<Loan = LoanFields, Repayment = RepaymentFields> = {
  id: string
  /** The shift day of a loan, the moment of a repayment. */
  date: string
  day: DayKey
  amount: number
  note: string | null
} & ({ type: 'initial' | 'loan'; loan: Loan } | { type: 'payment'; payment: Repayment })

/** The newest first. */
export function listDebtEvents<Loan extends LoanFields, Repayment extends RepaymentFields>(
  loans: readonly Loan[],
  repayments: readonly Repayment[],
): DebtEvent<Loan, Repayment>[] {
  const events: DebtEvent<Loan, Repayment>[] = [
    ...loans.map((loan) => {
      const date = shiftDateOf(loan)
      const type = loan.debt_source === 'initial' ? ('initial' as const) : ('loan' as const)
      return { id: loan.id, type, date, day: date, amount: toAmount(loan.miqdor), note: loan.note || loan.sabab, loan }
    }),
    ...repayments.map((payment) => {
      const date = payment.created_at || payment.payment_date
      return {
        id: payment.id,
        type: 'payment' as const,
        date,
        day: dayOf(date),
        amount: toAmount(payment.amount),
        note: payment.note,
        payment,
      }
    }),
  ]
  const sorted = events.map((event) => ({ event, moment: Date.parse(event.date) })).sort((a, b) => b.moment - a.moment)
  return sorted.map(({ event }) => event)
}

export function sumLoans(loans: readonly Pick<LoanFields, 'miqdor' | 'qoldiq'>[]) {
  const total = sumMoney(loans.map((loan) => loan.miqdor))
  const remaining = sumMoney(loans.map((loan) => loan.qoldiq))
  return { total, remaining, paid: sumMoney([total, -remaining]) }
}

const isDay = (date: string) => date.length === 10
const dayOf = (date: string): DayKey => (isDay(date) ? date : tashkentDate(date))

/** "05.03.2026" of a day, with the clock in Tashkent of a moment. */
export function formatDebtDate(date: string, { withSeconds = false } = {}): string {
  const { year, month, day, hour, minute, second } = tashkentParts(date)
  const clock = isDay(date) ? '' : ` ${hour}:${minute}${withSeconds ? `:${second}` : ''}`
  return `${day}.${month}.${year}${clock}`
}

export type DebtPeriod = 'all' | 'day' | 'week' | 'month' | 'year'

/**
 * Whether a day, or the day of a moment, lies in the day, week (from Monday), month or year of today. What is taken after the day's sale
 * counts on tomorrow and still belongs to today: tomorrow may be another week, month or year.
 */
export function isInDebtPeriod(period: DebtPeriod, today: DayKey): (date: string) => boolean {
  if (period === 'all') return () => true
  const from = period === 'day' ? today : periodStart(period, today)
  return (date) => dayOf(date) >= from
}
