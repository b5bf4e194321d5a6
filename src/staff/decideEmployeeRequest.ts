import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { sendSaleFirst } from '#/sales/sendSaleFirst'
import { decideOnce } from './decideOnce'

export type RequestDecision = 'approved' | 'rejected'
export type DecisionResult = { ok: true; status: RequestDecision } | { ok: false; error: string }

type Decision = {
  id: string
  status: RequestDecision
  /** Why it is rejected; the requester reads it. */
  reason?: string
  reviewerId: string
  /** The branch whose till lends the approved money. */
  till?: string | null
}

export const ALREADY_DECIDED = "So'rov allaqachon ko'rib chiqilgan"

/** Approves or rejects what a colleague asks for. The backend lends the money that is approved, and tells him. */
export async function decideEmployeeRequest({ id, status, reason, reviewerId, till }: Decision): Promise<DecisionResult> {
  const own = { id, status, decided_by: reviewerId }
  const rejection_reason = (status === 'rejected' && reason?.trim()) || null
  const change = { status, decided_by: reviewerId, decided_at: new Date().toISOString(), rejection_reason }
  const requests = () => backendClient.from('requests')
  try {
    if (till) await sendSaleFirst(till)
    const update = requests().update(change).match({ id, status: 'pending' }).select('id')
    const stands = await decideOnce(update.throwOnError(), () => requests().select('id').match(own).throwOnError())
    return stands ? { ok: true, status } : { ok: false, error: ALREADY_DECIDED }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik yuz berdi') }
  }
}
