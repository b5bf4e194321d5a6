import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'

type Payment = { user_id: string; paid_amount: number; loan_deduction: number; jami_maosh: number; payment_date: DayKey }
type Person = { user_id: string; ism: string }

/** The year's payments by employee, who got most first. Who no longer works here is left out. */
export function sumSalaries(payments: readonly Payment[], staff: readonly Person[], monthStart: DayKey) {
  const names = new Map(staff.map(({ user_id, ism }) => [user_id, ism]))
  const ofStaff = payments.filter((payment) => names.has(payment.user_id))
  return [...groupBy(ofStaff, (payment) => payment.user_id)]
    .map(([user_id, ofYear]) => {
      const ofMonth = ofYear.filter((payment) => payment.payment_date >= monthStart)
      return {
        user_id,
        ism: names.get(user_id) || "Noma'lum",
        monthlyPaid: sumMoney(ofMonth.map((payment) => payment.paid_amount)),
        monthlyDeduction: sumMoney(ofMonth.map((payment) => payment.loan_deduction)),
        yearlyPaid: sumMoney(ofYear.map((payment) => payment.paid_amount)),
        yearlyDeduction: sumMoney(ofYear.map((payment) => payment.loan_deduction)),
        yearlyTotal: sumMoney(ofYear.map((payment) => payment.jami_maosh)),
      }
    })
    .sort((a, b) => b.yearlyPaid - a.yearlyPaid)
}
