import { countDays, isAtWork, workDaysOf } from '#/attendance/workDays'
import { workedMinutes } from '#/attendance/workHours'
import { UNKNOWN_TERMS } from '#/attendance/workTerms'
import { type DayKey, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { tashkentDate } from '#/core/tashkent'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { computeEmployeeRating } from '../employeeRating'
import type { EmployeeRecords } from './profileQueries'

const PAY_MONTHS_SHOWN = 12

/** Of somebody without an account. */
export const NO_RECORDS: EmployeeRecords = {
  ...{ sessions: [], payments: [], loans: [], collected: [], repayments: [], bonuses: [] },
  terms: UNKNOWN_TERMS,
}

export type EmployeeProfileFigures = ReturnType<typeof employeeProfileFigures>

/** How somebody works, earns and owes, up to now. */
export function employeeProfileFigures(records: EmployeeRecords, now: Date) {
  const { sessions, terms, payments, loans, bonuses, collected, repayments } = records
  const today = tashkentDate(now)
  const days = workDaysOf(sessions, { from: periodStart('year', today), to: today }, terms, now)

  const attendance = (firstDay: DayKey) => {
    const ofPeriod = days.filter(({ date }) => date >= firstDay)
    const worked = ofPeriod.filter(isAtWork).length
    const totalMin = workedMinutes(
      sessions.filter(({ keldim_vaqt }) => tashkentDate(keldim_vaqt) >= firstDay),
      now,
    )
    return {
      worked,
      absent: countDays(ofPeriod, 'absent'),
      late: countDays(ofPeriod, 'late'),
      totalMin,
      avgMin: worked ? Math.round(totalMin / worked) : 0,
    }
  }
  const paidSince = (firstDay: DayKey) => {
    const paid = payments.filter(({ payment_date }) => payment_date >= firstDay)
    return {
      paid: sumMoney(paid.map(({ paid_amount }) => paid_amount)),
      // Most are given by hand, besides the salary.
      bonus: sumMoney([
        ...paid.map(({ bonus }) => bonus),
        ...bonuses.filter(({ created_at }) => tashkentDate(created_at) >= firstDay).map(({ amount }) => amount),
      ]),
      penalty: sumMoney(paid.map(({ jarima }) => jarima)),
    }
  }

  const totalDebt = sumMoney(loans.map(({ miqdor }) => miqdor))
  const initialDebt = sumMoney(loans.filter(({ debt_source }) => debt_source === 'initial').map(({ miqdor }) => miqdor))
  const currentDebt = sumMoney(loans.filter(({ status }) => status === 'active').map(({ qoldiq }) => qoldiq))
  const totalBonus = sumMoney(bonuses.map(({ amount }) => amount))
  const collectedSum = sumMoney(collected.map(({ amount }) => amount))
  const ofYear = attendance(periodStart('year', today))
  return {
    today: days.at(-1),
    month: {
      ...attendance(periodStart('month', today)),
      ...paidSince(periodStart('month', today)),
      /** Given by hand, besides the salary. */
      givenBonus: sumMoney(bonuses.filter(({ created_at }) => isSameMonth(new Date(created_at), now)).map(({ amount }) => amount)),
    },
    year: { ...ofYear, ...paidSince(periodStart('year', today)) },
    debt: {
      total: totalDebt,
      initial: initialDebt,
      system: sumMoney([totalDebt, -initialDebt]),
      paid: Math.max(0, sumMoney([totalDebt, -currentDebt])),
      current: currentDebt,
    },
    totalBonus,
    rating: computeEmployeeRating({
      totalBonus,
      totalRefund: collectedSum,
      totalDebtCollected: collectedSum,
      totalLateDays: ofYear.late,
      debtPaymentDays: new Set(repayments.map(({ payment_date }) => payment_date)).size,
    }),
    daysByMonth: SHORT_MONTH_NAMES.map(
      (_, index) => days.filter((day) => isAtWork(day) && Number(day.date.slice(5, 7)) === index + 1).length,
    ),
    paidByMonth: paymentTrend(payments),
  }
}

const isSameMonth = (a: Date, b: Date) => a.getMonth() === b.getMonth() && a.getFullYear() === b.getFullYear()

/** The latest months in which he was paid, the oldest of them first. */
function paymentTrend(payments: EmployeeRecords['payments']) {
  const months = groupBy(payments, ({ payment_date }) => payment_date.slice(0, 7))
  return [...months]
    .sort(([a], [b]) => a.localeCompare(b))
    .slice(-PAY_MONTHS_SHOWN)
    .map(([month, paid]) => ({
      label: `${Number(month.slice(5))}/${month.slice(0, 4)}`,
      sum: sumMoney(paid.map(({ paid_amount }) => paid_amount)),
    }))
}
