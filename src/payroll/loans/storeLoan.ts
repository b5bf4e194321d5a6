import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { compareWith, type Earlier, refuseDeleted, storeOnce } from '#/core/backend/storeOnce'
import { formatDateDmy } from '#/core/days'
import { sendSaleFirst } from '#/sales/sendSaleFirst'
import { shiftDateOf } from '#/sales/smena'

type Entry = Omit<Database['public']['Tables']['employee_loans']['Insert'], 'id' | 'pharmacy_id'>

/** `description` is the second half of the message after a loan. With `earlier`, an attempt had arrived before: that one stands. */
type StoredLoan = { user_id: string; amount: number; reason: string | null; description: string; earlier?: Earlier }

/** Stores a loan and answers what stands in the book. */
export async function storeLoan(loan: Entry, id: string, isRepeated: boolean): Promise<StoredLoan> {
  if (loan.source === 'branch' && loan.funding_branch_id) await sendSaleFirst(loan.funding_branch_id)
  return storeOnce(insertLoan({ ...loan, id }), () => readLoan(loan, id), isRepeated)
}

const describeShift = (loan: { smena_sana: string | null; created_at: string }) => `${formatDateDmy(shiftDateOf(loan))} smenasiga yozildi.`

async function insertLoan(loan: Entry & { id: string }): Promise<StoredLoan> {
  const { data } = await backendClient.from('employee_loans').insert(loan).select('smena_sana, created_at').single().throwOnError()
  return { user_id: loan.user_id, amount: loan.miqdor, reason: loan.sabab ?? null, description: describeShift(data) }
}

async function readLoan(loan: Entry, id: string): Promise<StoredLoan | null> {
  const loans = backendClient
    .from('employee_loans')
    .select('is_deleted, user_id, miqdor, source, funding_branch_id, sabab, smena_sana, created_at')
  const { data } = await loans.eq('id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { is_deleted, smena_sana, created_at, ...typed } = data
  refuseDeleted({ is_deleted }, id)
  const { user_id, miqdor: amount, sabab: reason } = typed
  return { user_id, amount, reason, description: describeShift({ smena_sana, created_at }), earlier: compareWith(loan, typed) }
}
