import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { ALREADY_DECIDED } from './decideEmployeeRequest'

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
  const decided = { status, decided_by: directorId }
  const now = new Date().toISOString()
  const change = { ...decided, decided_at: now, updated_at: now, decision_note: note?.trim() || null }
  const leaves = () => backendClient.from('leave_requests')
  try {
    const update = leaves().update(change).match({ id, status: 'kutilmoqda' }).select('id')
    let { data } = await withTimeout(update.throwOnError())
    // An earlier try may have arrived without its answer.
    if (data.length === 0)
      data = (
        await withTimeout(
          leaves()
            .select('id')
            .match({ id, ...decided })
            .throwOnError(),
        )
      ).data
    return data.length > 0 ? { ok: true, status } : { ok: false, error: ALREADY_DECIDED }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
