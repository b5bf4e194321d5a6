import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { ALREADY_DECIDED } from './decideEmployeeRequest'
import { decideOnce } from './decideOnce'

export type LeaveDecision = 'tasdiqlangan' | 'bekor'
export type LeaveResult = { ok: true; status: LeaveDecision } | { ok: false; error: string }

export const SECONDS_TO_DECIDE = 600

/** The backend rejects by itself what nobody has decided by then. */
export function secondsToDecide(createdAt: string, now = Date.now()): number {
  return Math.max(0, SECONDS_TO_DECIDE - Math.trunc((now - Date.parse(createdAt)) / 1000))
}

type Decision = { id: string; status: LeaveDecision; note?: string; directorId: string }

/** Grants or refuses days off, and the backend tells the colleague. What was decided meanwhile stays as it is. */
export async function decideLeaveRequest({ id, status, note, directorId }: Decision): Promise<LeaveResult> {
  const own = { id, status, decided_by: directorId }
  const now = new Date().toISOString()
  const change = { status, decided_by: directorId, decided_at: now, updated_at: now, decision_note: note?.trim() || null }
  const leaves = () => backendClient.from('leave_requests')
  try {
    const update = leaves().update(change).match({ id, status: 'kutilmoqda' }).select('id')
    const stands = await decideOnce(update.throwOnError(), () => leaves().select('id').match(own).throwOnError())
    return stands ? { ok: true, status } : { ok: false, error: ALREADY_DECIDED }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
