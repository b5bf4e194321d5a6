import { clockTime, type DayKey, daysBetween, formatYmd, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { computeEmployeeRating } from '../employeeRating'
import { expectedSince, expectedUntil } from '../expectedDays'
import type { EmployeeRecords } from './profileQueries'
import { lateMinutes, minutesUntil, toWorkDays } from './workDays'

const PAY_MONTHS_SHOWN = 12

export const NO_RECORDS: EmployeeRecords = { sessions: [], payments: [], loans: [], collected: [], repayments: [], bonuses: [] }

export type EmployeeProfileFigures = ReturnType<typeof employeeProfileFigures>

/** How somebody works, earns and owes, up to now. */
export function employeeProfileFigures(workStart: string, records: EmployeeRecords, now: Date, hiredAt?: string | null) {
  const { payments, loans, bonuses, collected, repayments } = records
  const days = toWorkDays(records.sessions)
  const today = formatYmd(now)
  const ofToday = days.find(({ day }) => day === today)

  const attendance = (firstDay: DayKey) => {
    const worked = days.filter(({ day }) => day >= firstDay)
    const since = expectedSince(firstDay, hiredAt)
    const expected = daysBetween(since, expectedUntil(now, workStart)) + 1
    const totalMin = worked.reduce((sum, day) => sum + minutesUntil(now, day), 0)
    return {
      worked: worked.length,
      absent: Math.max(0, expected - worked.filter(({ day }) => day >= since).length),
      late: worked.filter((day) => lateMinutes(day, workStart) > 0).length,
      totalMin,
      avgMin: worked.length ? Math.round(totalMin / worked.length) : 0,
    }
  }
  const paidSince = (firstDay: DayKey) => {
    const paid = payments.filter(({ payment_date }) => payment_date >= firstDay)
    return {
      paid: sumMoney(paid.map(({ paid_amount }) => paid_amount)),
      bonus: sumMoney(paid.map(({ bonus }) => bonus)),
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
    today: {
      minutes: ofToday ? minutesUntil(now, ofToday) : 0,
      checkIn: clockTime(ofToday?.checkIn ?? null),
      checkOut: clockTime(ofToday?.checkOut ?? null),
      lateMin: ofToday ? lateMinutes(ofToday, workStart) : 0,
    },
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
    daysByMonth: SHORT_MONTH_NAMES.map((_, index) => days.filter(({ checkIn }) => checkIn.getMonth() === index).length),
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
