import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { type Attempt, compareWith, type Earlier, refuseDeleted } from '#/core/backend/storeOnce'
import { type DayKey, isValidIsoDate } from '#/core/days'
import { sumMoney } from '#/core/money'
import { sendSaleFirst } from '#/sales/sendSaleFirst'
import { beginPayment, dropPayment, endPayment, takeBackExpense, undoPayment } from '../brokenPayments'
import { LostAnswer, storeNew } from '../entry/storeNew'
import { withNote, writePaymentNote } from './paymentNote'

type Tables = Database['public']['Tables']
export type CommitmentStatus = Tables['doctor_bonus_commitments']['Row']['status']

export const COMMITMENT_STATUS_LABELS: Record<CommitmentStatus, string> = {
  open: 'Ochiq',
  partial: "Qisman to'langan",
  paid: "To'liq to'langan",
}

/** Parts that were rounded may leave half a so'm. */
const TOLERANCE = 0.5

export function commitmentStatus(total: number, paid: number): CommitmentStatus {
  if (paid <= 0) return 'open'
  return paid >= total - TOLERANCE ? 'paid' : 'partial'
}

export const exceeds = (amount: number, limit: number): boolean => amount > limit + TOLERANCE

function check(isSound: boolean, message: string): void {
  if (!isSound) throw new Error(message)
}

type Booking = {
  doctorId: string
  /** The doctor's, or that of the commitment. */
  branchId: string
  doctorName: string
  amount: number
  transactionDate: DayKey
  izoh?: string
  paidByUserId: string
}
type Booked = { paymentId: string; expenseId: string }

type ProductBonus = Booking & { productName: string; quantity: number; bonusPerUnit: number }

export async function payDoctorBonus(bonus: ProductBonus, attempt: Attempt): Promise<Booked & { amount: number }> {
  const { doctorName, productName, quantity, bonusPerUnit, amount, izoh, transactionDate } = bonus
  check(amount > 0, "Bonus summasi 0 dan katta bo'lsin")
  check(quantity > 0, "Miqdor 0 dan katta bo'lsin")
  check(isValidIsoDate(transactionDate), 'Sana kiritilishi shart (YYYY-MM-DD)')
  const booked = await book(bonus, attempt, withNote(`Doctor Bonus — ${productName} (${doctorName}, ${quantity} dona)`, izoh), {
    sales_count: 1,
    izoh: writePaymentNote({ product: productName, quantity, rate: bonusPerUnit }, izoh),
  })
  return { ...booked, amount }
}

export async function payManualBonus(bonus: Booking, attempt: Attempt): Promise<Booked> {
  const { doctorName, amount, izoh, transactionDate } = bonus
  check(amount > 0, "Summa 0 dan katta bo'lsin")
  check(isValidIsoDate(transactionDate), 'Sana kiritilishi shart')
  return book(bonus, attempt, withNote(`Qo'shimcha bonus — ${doctorName}`, izoh), {
    sales_count: 0,
    type: 'manual_bonus',
    izoh: izoh || "Qo'shimcha bonus",
  })
}

type NewCommitment = Pick<Booking, 'doctorId' | 'branchId' | 'amount' | 'transactionDate' | 'izoh'> & { createdBy: string }

/** Promises a bonus. No money moves until it is paid. */
export async function createBonusCommitment(commitment: NewCommitment, attempt: Attempt): Promise<{ id: string; earlier?: Earlier }> {
  const { doctorId, branchId, amount, transactionDate, izoh, createdBy } = commitment
  check(amount > 0, "Summa 0 dan katta bo'lsin")
  check(isValidIsoDate(transactionDate), 'Sana kiritilishi shart')
  const row = {
    id: attempt.id,
    doctor_id: doctorId,
    branch_id: branchId,
    amount,
    transaction_date: transactionDate,
    izoh: izoh || null,
    status: 'open' as const,
    created_by: createdBy,
  }
  const insert = async () => {
    await backendClient.from('doctor_bonus_commitments').insert(row).throwOnError()
    return { id: row.id }
  }
  const find = async () => {
    const found = backendClient.from('doctor_bonus_commitments').select('amount, transaction_date, izoh').eq('id', row.id)
    const { data } = await found.maybeSingle().throwOnError()
    return data && { id: row.id, earlier: compareWith(row, data) }
  }
  return storeNew(insert(), find, attempt)
}

type CommitmentPayment = Booking & {
  commitmentId: string
  /** As the caller's screen has them. */
  remaining: number
  totalAmount: number
  alreadyPaid: number
}

export async function payBonusCommitment(payment: CommitmentPayment, attempt: Attempt): Promise<Booked> {
  const { commitmentId, doctorName, amount, izoh, transactionDate, remaining, totalAmount, alreadyPaid } = payment
  check(amount > 0, "Summa 0 dan katta bo'lsin")
  check(!exceeds(amount, remaining), 'Summa qoldiqdan oshib ketdi')
  check(isValidIsoDate(transactionDate), 'Sana kiritilishi shart')
  const booked = await book(payment, attempt, withNote(`Doctor Bonus — ${doctorName} (tayinlangan bonus to'lovi)`, izoh), {
    sales_count: 0,
    type: 'commitment_payment',
    izoh: withNote("Tayinlangan bonus to'lovi", izoh),
    commitment_id: commitmentId,
  })
  const status = commitmentStatus(totalAmount, sumMoney([alreadyPaid, amount]))
  const update = backendClient.from('doctor_bonus_commitments').update({ status }).eq('id', commitmentId)
  // Screens make the status of the payments themselves.
  await withTimeout(update.throwOnError()).catch((error) => logFailure('payBonusCommitment: status', error))
  return booked
}

type PaymentDetails = Pick<Tables['doctor_bonus_payments']['Insert'], 'sales_count' | 'type' | 'izoh' | 'commitment_id'>

/**
 * Every payment is two records: the expense, which moves the money, and the row in the doctor's log that points to it. Both are known by
 * the id of the attempt, so the next one writes only what is missing. A payment that fails takes its expense back.
 */
async function book(booking: Booking, attempt: Attempt, sabab: string, details: PaymentDetails): Promise<Booked> {
  await beginPayment(attempt.id)
  try {
    const booked = await storeBoth(booking, attempt, sabab, details)
    endPayment(attempt.id)
    return booked
  } catch (error) {
    if (!(error instanceof LostAnswer)) dropPayment(attempt.id)
    throw error
  }
}

async function storeBoth(booking: Booking, attempt: Attempt, sabab: string, details: PaymentDetails): Promise<Booked> {
  const { doctorId, branchId, amount, transactionDate, paidByUserId } = booking
  const { id, isRepeated } = attempt
  await sendSaleFirst(branchId).catch((error) => {
    throw isRepeated ? new LostAnswer(toFriendlyError(error)) : error
  })
  const expense = {
    branch_id: branchId,
    miqdor: amount,
    turi: 'Doctor Bonus',
    sabab,
    sana: transactionDate,
    created_by: paidByUserId,
    client_event_id: id,
  }
  const stored = await storeNew(insertExpense(expense), () => findExpense(id), attempt)
  refuseDeleted(stored, id)

  const payment = {
    id,
    doctor_id: doctorId,
    branch_id: branchId,
    amount,
    expense_id: stored.id,
    sana: transactionDate,
    transaction_date: transactionDate,
    paid_by: paidByUserId,
    ...details,
  }
  try {
    await storeNew(insertPayment(payment), () => findPayment(id), attempt)
  } catch (error) {
    const outcome = await takeBackExpense(id).catch((failure) => logFailure('doctor payment: take back', failure))
    if (outcome === 'gone') throw new Error(toFriendlyError(error)) // without its expense the payment cannot arrive late either
    if (outcome !== 'paid') throw new LostAnswer(withExpenseLeft(error))
  }
  return { paymentId: id, expenseId: stored.id }
}

async function insertExpense(expense: Tables['expenses']['Insert']) {
  const { data } = await backendClient.from('expenses').insert(expense).select('id, is_deleted').maybeSingle().throwOnError()
  if (!data) throw new Error("Xarajat yozib bo'lmadi")
  return data
}

async function findExpense(id: string) {
  return (await backendClient.from('expenses').select('id, is_deleted').eq('client_event_id', id).maybeSingle().throwOnError()).data
}

async function insertPayment(payment: Tables['doctor_bonus_payments']['Insert']) {
  const { data } = await backendClient.from('doctor_bonus_payments').insert(payment).select('id').maybeSingle().throwOnError()
  if (!data) throw new Error("To'lov logini saqlab bo'lmadi")
  return data
}

async function findPayment(id: string) {
  return (await backendClient.from('doctor_bonus_payments').select('id').eq('id', id).maybeSingle().throwOnError()).data
}

/** Whether an earlier attempt had paid before this one. */
export async function wasPaidBefore({ id, isRepeated }: Attempt): Promise<boolean> {
  if (!isRepeated) return false
  try {
    return (await withTimeout(findPayment(id))) !== null
  } catch (error) {
    throw new LostAnswer(toFriendlyError(error))
  }
}

const withExpenseLeft = (error: unknown): string =>
  `${toFriendlyError(error).replace(/[.!]?$/, '.')} Xarajat yozilib qoldi, qayta urinib ko'ring.`

/** When the user gives up an attempt that got no answer. Answers whether the payment is there all the same. */
export async function giveUpPayment(id: string): Promise<boolean> {
  try {
    return await undoPayment(id)
  } catch (error) {
    throw new Error(withExpenseLeft(error))
  }
}
