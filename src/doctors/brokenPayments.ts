import { backendClient } from '#/core/backend/client'
import { isRefused } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { rememberHalfDone } from '#/core/rememberHalfDone'

/*
 * A doctor is paid by two records: the expense, and the row of his log that points to it. An expense alone would be money that nobody got.
 */
const broken = rememberHalfDone<true>('doctor_payments', takeBackExpense)

export const beginPayment = (id: string): Promise<void> => broken.begin(id, true)
export const endPayment = broken.end
/** The backend has refused it whole. */
export const dropPayment = broken.giveUp
/** What a closed dialog or an earlier run of the application has left. */
export const undoBrokenPayments = broken.settleAll

/**
 * Deletes the expense of a payment that has not come about. One that a payment points to cannot be deleted, and what the director has deleted
 * stays on record.
 */
export async function takeBackExpense(id: string): Promise<'gone' | 'none' | 'paid'> {
  try {
    const expense = backendClient.from('expenses').delete().eq('client_event_id', id).eq('is_deleted', false)
    const { data } = await withTimeout(expense.select('id').throwOnError())
    return data.length > 0 ? 'gone' : 'none'
  } catch (error) {
    if (isRefused(error) && error.code === '23503') return 'paid'
    throw error
  }
}

/** Answers whether the payment is there all the same. Without an answer it is tried again by `undoBrokenPayments`. */
export async function undoPayment(id: string): Promise<boolean> {
  broken.letGo(id)
  const outcome = await takeBackExpense(id)
  if (outcome === 'none') broken.giveUp(id)
  else endPayment(id)
  return outcome === 'paid'
}
