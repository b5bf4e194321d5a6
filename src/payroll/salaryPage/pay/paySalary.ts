import { writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import type { Attempt } from '#/core/backend/storeOnce'
import type { DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { directorIds, sendNotices } from '#/core/notices'
import { rememberHalfDone } from '#/core/rememberHalfDone'
import { isDirector } from '#/core/session/roles'
import { tashkentDate } from '#/core/tashkent'
import { cycleLabel, type RatedCycle } from '../../salaryBoard'
import { dayOf, findPayment, handedOut, type Result, type SalaryEntry, storeSalary, type Wages } from './storeSalary'

/** Pays wages. What is left half done is finished by `finishSalaries`, unless the dialog does it before. */
export async function paySalary(entry: SalaryEntry, wages: Wages, attempt: Attempt): Promise<Result> {
  const { id } = attempt
  await halfPaid.begin(id, { entry: { ...entry, day: dayOf(entry) }, wages, begunOn: tashkentDate(Date.now()) })
  const result = await storeSalary(entry, wages, attempt)
  if (result.ok || result.stored === 'wages') halfPaid.end(id)
  else if (result.stored === 'part') halfPaid.letGo(id)
  else halfPaid.giveUp(id)
  if (result.ok) await report(entry, wages, id)
  return result
}

type HalfPaid = {
  entry: SalaryEntry
  wages: Wages
  /** In Tashkent: the day that the backend gives the payment until its expense is there. */
  begunOn: DayKey
}

const halfPaid = rememberHalfDone<HalfPaid>('salary_payments', finishSalary)
export const finishSalaries = halfPaid.settleAll

/**
 * A payment counts from its first record on, for everybody who looks at the cycle: so it is finished and not taken back. One that has never
 * arrived is not made up for, since its payer was told of no success and may have paid anew.
 */
async function finishSalary(id: string, { entry, wages, begunOn }: HalfPaid): Promise<void> {
  const payment = await findPayment(id)
  if (!payment && !(await canRead(wages)))
    return askDirectors(wages, "To'lovchining huquqi o'zgargan: to'lov yozilgan bo'lsa, u kassadan yechilmagan bo'lishi mumkin.")
  if (!payment || payment.is_deleted) return
  if (!payment.expense_id && payment.cycle_id === wages.cycle.id && (await isPaidAnew(id, wages.cycle)))
    return askDirectors(wages, "Davr boshqa to'lov bilan to'liq to'langan, shuning uchun chala qolgani kassadan yechilmadi.")
  // The director may have corrected it.
  const corrected = {
    ...entry,
    amount: toAmount(payment.jami_maosh),
    deduction: toAmount(payment.loan_deduction),
    day: payment.payment_date === begunOn ? entry.day : payment.payment_date,
  }
  const result = await storeSalary(corrected, wages, { id, isRepeated: true })
  if (result.ok) await report(corrected, wages, id)
  else if (result.stored === 'part' && result.isFinal)
    await askDirectors(wages, `To'lov yozildi, lekin kassadan yechilmadi: ${result.error}.`)
  else if (result.stored === 'part') throw new Error(result.error)
  else if (result.stored === 'wages') await askDirectors(wages, "Oylik to'landi, lekin qarzdan ushlab qolinmadi.")
}

/** Whoever has lost the branch since does not find there what he has paid. */
async function canRead({ emp, payerId }: Wages): Promise<boolean> {
  const payer = backendClient
    .from('profiles')
    .select('role, branch_id')
    .eq('user_id', payerId ?? '')
    .single()
  const { role, branch_id } = (await withTimeout(payer.throwOnError())).data
  return isDirector(role) || (role === 'menejer' && branch_id === emp.branch_id)
}

/** Somebody who did not see the payment may have paid the cycle too: another expense would leave the till short. */
async function isPaidAnew(id: string, { id: cycleId, st }: RatedCycle): Promise<boolean> {
  const others = backendClient.from('salary_payments').select('jami_maosh').eq('cycle_id', cycleId).neq('id', id).eq('is_deleted', false)
  const { data } = await withTimeout(others.throwOnError())
  const paid = sumMoney(data.map(({ jami_maosh }) => jami_maosh))
  return paid > st.paid && paid >= st.due
}

/** They alone can correct a payment, and its payer has closed the dialog that would have told him. */
async function askDirectors({ emp, cycle, payerId }: Wages, problem: string): Promise<void> {
  await sendNotices([payerId, ...(await directorIds())], {
    title: `Oylik to'lovini tekshiring — ${emp.ism}`,
    message: `${cycleLabel(cycle)}. ${problem} Uni direktor "To'lovlar tarixi"da tuzatadi.`,
    type: 'salary',
    link: '/salary',
  })
}

const reported = new Set<string>()

/** Notes the payment in the journal: once, also when the dialog tries again what was finished without it. */
async function report(entry: SalaryEntry, { emp, cycle }: Wages, id: string) {
  if (reported.has(id)) return
  reported.add(id)
  await writeAudit({
    action: 'SALARY_PAID',
    table_name: 'salary_payments',
    details: {
      employee_name: emp.ism,
      cycle: cycleLabel(cycle),
      salary: entry.amount,
      loan_deduction: entry.deduction,
      paid_amount: handedOut(entry),
      days: entry.days?.length ?? null,
    },
  })
}
