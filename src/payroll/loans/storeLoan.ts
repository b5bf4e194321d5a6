import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { withTimeout } from '#/core/backend/requests'
import { type DayKey, formatDateDmy } from '#/core/days'
import { shiftDateOf } from '#/sales/smena'

type Entry = Omit<Database['public']['Tables']['employee_loans']['Insert'], 'id' | 'pharmacy_id'>

const BOOKED_DAY = 'smena_sana, created_at'

/**
 * Stores a loan and answers the shift day to which it belongs. An earlier attempt may have arrived although its answer got lost, and
 * the next one is refused for that very reason: after a repeated attempt the row itself has the last word.
 */
export async function storeLoan(loan: Entry, id: string, isRepeated: boolean): Promise<DayKey> {
  try {
    return await withTimeout(insertLoan({ ...loan, id }))
  } catch (error) {
    const stored = isRepeated && (await withTimeout(readLoan(id)).catch(() => undefined))
    if (stored) return stored
    throw error
  }
}

async function insertLoan(loan: Entry & { id: string }): Promise<DayKey> {
  const { data } = await backendClient.from('employee_loans').insert(loan).select(BOOKED_DAY).single().throwOnError()
  return shiftDateOf(data)
}

async function readLoan(id: string): Promise<DayKey | undefined> {
  const { data } = await backendClient.from('employee_loans').select(BOOKED_DAY).eq('id', id).maybeSingle()
  return data ? shiftDateOf(data) : undefined
}

/** The second half of the message after a loan. */
export const describeShift = (shiftDay: DayKey): string => `${formatDateDmy(shiftDay)} smenasiga yozildi.`
