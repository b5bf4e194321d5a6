import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { sendNotices } from '#/messaging/notices'
import { ALREADY_DECIDED } from './decideEmployeeRequest'
import { beginDecision, completeDecision, decideAlone, isOwnOpenDecision } from './decisions/ownDecisions'

export type LeaveDecision = 'tasdiqlangan' | 'bekor'
export type LeaveResult = { ok: true; status: string } | { ok: false; error: string }

type Leave = {
  id: string
  user_id: string
  status: string
  boshlanish_sana: string
  tugash_sana: string
  decision_note: string | null
  decided_by: string | null
  decided_at: string | null
}

const COLUMNS = 'id, user_id, status, boshlanish_sana, tugash_sana, decision_note, decided_by, decided_at'
const SECONDS_TO_DECIDE = 600

/** The backend rejects by itself what nobody has decided by then. */
export function secondsToDecide(createdAt: string, now = Date.now()): number {
  return Math.max(0, SECONDS_TO_DECIDE - Math.trunc((now - Date.parse(createdAt)) / 1000))
}

type Decision = { id: string; decision: LeaveDecision; note?: string; directorId: string }

/** Grants or refuses days off, and tells the colleague. What was decided meanwhile stays as it is. */
export async function decideLeaveRequest({ id, decision, note, directorId }: Decision): Promise<LeaveResult> {
  const result = await decideAlone(id, async (): Promise<LeaveResult> => {
    const decided_at = beginDecision(id)
    const change = { status: decision, decided_by: directorId, decided_at, updated_at: decided_at, decision_note: note?.trim() || null }
    try {
      const update = backendClient.from('leave_requests').update(change).eq('id', id).eq('status', 'kutilmoqda').select(COLUMNS)
      const { data } = await withTimeout(update.throwOnError())
      const decided = data[0] ?? (await findOwnDecision(id, directorId))
      return decided ? await tell(decided) : { ok: false, error: ALREADY_DECIDED }
    } catch (error) {
      return { ok: false, error: toFriendlyError(error) }
    }
  })
  return result ?? { ok: false, error: ALREADY_DECIDED }
}

/** Goes on with the director's decisions that got no answer and yet stand. Answers what became of each. */
export async function finishOwnLeaveDecisions(leaves: readonly Leave[], directorId: string): Promise<LeaveResult[]> {
  const open = leaves.filter((leave) => isOwnOpenDecision(leave, directorId))
  const results = await Promise.all(open.map((leave) => decideAlone(leave.id, () => tell(leave))))
  return results.filter((result) => result !== undefined)
}

async function findOwnDecision(id: string, directorId: string): Promise<Leave | undefined> {
  const { data } = await withTimeout(backendClient.from('leave_requests').select(COLUMNS).eq('id', id).throwOnError())
  return data.find((leave) => isOwnOpenDecision(leave, directorId))
}

async function tell({ id, user_id, status, boshlanish_sana, tugash_sana, decision_note }: Leave): Promise<LeaveResult> {
  const isGranted = status === 'tasdiqlangan'
  const days = `(${boshlanish_sana} → ${tugash_sana})`
  const reason = decision_note ? `\nSabab: ${decision_note}` : ''
  await sendNotices([user_id], {
    title: isGranted ? "Ta'til tasdiqlandi ✅" : "Ta'til rad etildi ❌",
    message: `Ta'til so'rovingiz Direktor tomonidan ${isGranted ? 'tasdiqlandi' : 'rad etildi'} ${days}.${reason}`,
    type: 'leave_decision',
    link: '/leave',
  })
  completeDecision(id)
  return { ok: true, status }
}
