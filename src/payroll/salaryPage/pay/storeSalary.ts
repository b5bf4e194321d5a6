import { backendClient } from '#/core/backend/client'
import { isRefused, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { type Attempt, refuseDeleted, storeOnce } from '#/core/backend/storeOnce'
import { type DayKey, todayYmd } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { formatSpaced } from '#/core/numberFormat'
import { classifySyncError } from '#/core/offline/classifySyncError'
import { forgetAttempt } from '#/core/query/unanswered'
import { uuid } from '#/core/uuid'
import { sendSaleFirst } from '#/sales/sendSaleFirst'
import { parseSourceBranch } from '#/sales/sourceBranch'
import { splitOverLoans } from '../../loans/splitOverLoans'
import { type BoardEmployee, cycleLabel, type RatedCycle } from '../../salaryBoard'
import { readSalaryBoard } from '../boardQuery'
import { paymentTypeOf } from './payRules'

export type SalaryEntry = {
  /** All of it, with what is withheld. */
  amount: number
  /** What the employee pays back of his debts. */
  deduction: number
  /** The days that are paid, in their order; none for a payment by amount. */
  days: DayKey[] | null
  /** Without a chosen day it is today: the entry stays the same when it is tried again after midnight. */
  day: DayKey | null
  /** Of `SourceBranchSelect`. */
  source: string
}

export type Wages = { emp: BoardEmployee; cycle: RatedCycle; payerId: string | undefined }

/**
 * What stands after a failure. `part`: some of it may have arrived, so the same entry has to be tried again. `wages`: all but what was to be
 * withheld, which the backend refuses.
 */
export type StoredPart = 'nothing' | 'part' | 'wages'

/** `stoodBefore`: an earlier attempt had stored all of it. `isFinal`: the backend has refused it for good, and will do so again. */
export type Result = { ok: true; stoodBefore?: boolean } | { ok: false; error: string; stored: StoredPart; isFinal?: boolean }

const refuse = (error: string): Result => ({ ok: false, error, stored: 'nothing' })

/**
 * Writes the payment, its expense, the link between them and what is withheld for debts. All of them are known by `id`, so that another
 * attempt writes only what is missing.
 */
export async function storeSalary(entry: SalaryEntry, wages: Wages, attempt: Attempt): Promise<Result> {
  const { emp, payerId } = wages
  const { source, branchId } = parseSourceBranch(entry.source)
  const payingBranch = (source === 'branch' && branchId) || emp.branch_id
  if (entry.amount <= 0) return refuse('Summani kiriting')
  if (entry.deduction > entry.amount) return refuse("Ushlab qolish summadan katta bo'lishi mumkin emas")
  if (!payerId) return refuse('Foydalanuvchi topilmadi')
  if (!payingBranch) return refuse('Filial topilmadi')

  const { id, isRepeated } = attempt
  // Until the search answers, an earlier attempt may have arrived.
  let isPaid = isRepeated
  let isSent = isRepeated
  let isSpent = false
  let stoodBefore = false
  try {
    if (source === 'branch') await sendSaleFirst(payingBranch)
    const payment = isRepeated ? await findPayment(id) : null
    if (payment?.is_deleted) {
      forgetAttempt(id)
      return refuse("Bu oylik to'lovi o'chirilgan. Oynani yopib, qaytadan oching")
    }
    isPaid = payment !== null
    const isWithheld = entry.deduction === 0 || (isPaid && (await findRepayment(id)) !== null)
    stoodBefore = Boolean(payment?.expense_id) && isWithheld
    // Somebody may have taken a repayment since the page was read.
    const loans = isWithheld ? [] : (await readSalaryBoard(emp.branch_id)).loans.filter((loan) => loan.user_id === emp.user_id)
    const owed = sumMoney(loans.map(({ qoldiq }) => qoldiq))
    const excess = !isWithheld && entry.deduction > owed && `Maksimal ${formatSpaced(owed)} so'm`
    if (excess && !isPaid) return refuse(excess)

    isSent = true
    if (!isPaid) await storeOnce(insertPayment(entry, wages, id, loans[0]?.loan_id), () => findPayment(id), isRepeated)
    isPaid = true
    const expense = await storeOnce(insertExpense(entry, wages, id, { source, branch_id: payingBranch }), () => findExpense(id), isRepeated)
    await linkExpense(id, expense.id)
    isSpent = true
    if (excess) return { ok: false, error: excess, stored: 'wages' }
    if (!isWithheld) await storeOnce(insertRepayments(entry, wages, id, loans), () => findRepayment(id), isRepeated)
  } catch (error) {
    const mayBePaid = isPaid || (isSent && !isRefused(error))
    const stored = isSpent && isRefused(error) ? 'wages' : mayBePaid ? 'part' : 'nothing'
    const isFinal = isRefused(error) && classifySyncError(error, 'CREATE_EXPENSE').resolution === 'conflict'
    return { ok: false, error: toFriendlyError(error, 'Xatolik yuz berdi'), stored, isFinal }
  }
  return { ok: true, stoodBefore }
}

export async function findPayment(id: string) {
  const columns = 'id, is_deleted, expense_id, cycle_id, payment_date, jami_maosh, loan_deduction'
  const found = backendClient.from('salary_payments').select(columns).eq('id', id).maybeSingle()
  return (await withTimeout(found.throwOnError())).data
}

async function findExpense(id: string) {
  const found = backendClient.from('expenses').select('id, is_deleted').eq('client_event_id', id).maybeSingle()
  const { data } = await withTimeout(found.throwOnError())
  if (data) refuseDeleted(data, id)
  return data
}

/** Also one that came with a correction. */
async function findRepayment(id: string) {
  const found = backendClient.from('employee_debt_payments').select('id').eq('salary_payment_id', id).limit(1).maybeSingle()
  return (await withTimeout(found.throwOnError())).data
}

function insertPayment(entry: SalaryEntry, { emp, cycle, payerId }: Wages, id: string, firstLoan: string | undefined) {
  const payment = {
    id,
    user_id: emp.user_id,
    branch_id: emp.branch_id,
    oy: Number(cycle.start.slice(5, 7)),
    yil: Number(cycle.start.slice(0, 4)),
    cycle_id: cycle.id,
    payment_type: paymentTypeOf(cycle.st, entry.amount),
    baza_maosh: toAmount(cycle.base),
    jarima: 0,
    bonus: 0,
    jami_maosh: entry.amount,
    loan_deduction: entry.deduction,
    paid_amount: handedOut(entry),
    loan_id: entry.deduction > 0 ? firstLoan : null,
    paid_before: cycle.st.paid,
    paid_by: payerId,
    ...(entry.days && { paid_days: entry.days }),
  }
  return backendClient.from('salary_payments').insert(payment).select('id').single().throwOnError()
}

export const handedOut = ({ amount, deduction }: Pick<SalaryEntry, 'amount' | 'deduction'>): number =>
  Math.max(0, sumMoney([amount, -deduction]))

export const dayOf = ({ day }: SalaryEntry): DayKey => day ?? todayYmd()

async function insertExpense(
  entry: SalaryEntry,
  { emp, cycle, payerId }: Wages,
  id: string,
  cash: { source: 'branch' | 'director'; branch_id: string },
) {
  const expense = {
    ...cash,
    miqdor: entry.amount,
    turi: 'Xodim oyligi',
    sabab: `${emp.ism} — ${cycleLabel(cycle)} oylik${entry.days ? ` (${entry.days.length} kun)` : ''}`,
    sana: dayOf(entry),
    created_by: payerId,
    client_event_id: id,
  }
  const { data } = await backendClient.from('expenses').insert(expense).select('id').single().throwOnError()
  return data
}

/** Without it a later deletion of the payment would leave the expense. */
async function linkExpense(id: string, expense_id: string) {
  const payment = backendClient.from('salary_payments').update({ expense_id }).eq('id', id).select('id').single()
  await withTimeout(payment.throwOnError())
}

/** The oldest debts first. */
function insertRepayments(
  entry: SalaryEntry,
  { emp, cycle, payerId }: Wages,
  id: string,
  loans: { loan_id: string; qoldiq: number | string | null }[],
) {
  const rows = splitOverLoans(entry.deduction, loans).map(({ loan, part }, position) => ({
    id: position === 0 ? id : uuid(),
    loan_id: loan.loan_id,
    user_id: emp.user_id,
    branch_id: emp.branch_id,
    amount: part,
    payment_date: dayOf(entry),
    note: `${cycleLabel(cycle)} oylikdan ushlab qolindi`,
    created_by: payerId,
  }))
  return backendClient.from('employee_debt_payments').insert(rows).throwOnError()
}
