import { backendClient } from '#/core/backend/client'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { isRefusal } from './entry/storeNew'

/*
 * A doctor is paid by two records: the expense, and the row of his log that points to it. An expense alone would be money that nobody got.
 * The device remembers what has begun until both stand or neither, also when the application is closed in between.
 */

const ownKey = () => `doctor_payments:${readStoredSessionUser()?.id}`

function readBegun(): string[] {
  try {
    return JSON.parse(localStorage.getItem(ownKey()) ?? '[]')
  } catch {
    return []
  }
}

function writeBegun(ids: string[]): void {
  try {
    localStorage.setItem(ownKey(), JSON.stringify(ids))
  } catch {
    // Without storage only a payment that is broken off suffers.
  }
}

/** Those of an open dialog, which sees to them itself. */
const inDialog = new Set<string>()

export function beginPayment(id: string): void {
  inDialog.add(id)
  writeBegun([...readBegun().filter((other) => other !== id), id])
}

export function endPayment(id: string): void {
  inDialog.delete(id)
  writeBegun(readBegun().filter((other) => other !== id))
}

/** Deletes the expense of a payment that has not come about. One that a payment points to cannot be deleted. */
export async function takeBackExpense(id: string): Promise<'gone' | 'none' | 'paid'> {
  try {
    const { data } = await withTimeout(backendClient.from('expenses').delete().eq('client_event_id', id).select('id').throwOnError())
    return data.length > 0 ? 'gone' : 'none'
  } catch (error) {
    if (isRefusal(error) && error.code === '23503') return 'paid'
    throw error
  }
}

/** Answers whether the payment is there all the same. Without an answer it is tried again by `undoBrokenPayments`. */
export async function undoPayment(id: string): Promise<boolean> {
  inDialog.delete(id)
  const outcome = await takeBackExpense(id)
  endPayment(id)
  return outcome === 'paid'
}

/** What a closed dialog or an earlier run of the application has left. */
export async function undoBrokenPayments(): Promise<void> {
  for (const id of readBegun().filter((begun) => !inDialog.has(begun)))
    await undoPayment(id).catch((error) => logFailure('undoBrokenPayments', error))
}

onLifecycle((event) => event === 'online' && void undoBrokenPayments())
