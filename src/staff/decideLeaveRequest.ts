import { writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { sendNotices } from '#/core/notices'
import { ALREADY_DECIDED } from './decideEmployeeRequest'
import { beginDecision, completeDecision, decideAlone, findOwnDecision, openDecisionIds } from './decisions/ownDecisions'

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
  profiles: { ism: string } | null
}

const COLUMNS = 'id, user_id, status, boshlanish_sana, tugash_sana, decision_note, decided_by, decided_at, profiles!user_id(ism)' as const
export const SECONDS_TO_DECIDE = 600

/** The backend rejects by itself what nobody has decided by then. */
export function secondsToDecide(createdAt: string, now = Date.now()): number {
  return Math.max(0, SECONDS_TO_DECIDE - Math.trunc((now - Date.parse(createdAt)) / 1000))
}

type Decision = {
  id: string
  decision: LeaveDecision
  note?: string
  directorId: string
  /** Decided in the popup of the home: the notice has its words, and the journal gets an entry. */
  isFromHome?: boolean
}

/** Grants or refuses days off, and tells the colleague. What was decided meanwhile stays as it is. */
export async function decideLeaveRequest({ id, decision, note, directorId, isFromHome }: Decision): Promise<LeaveResult> {
  const result = await decideAlone(id, async (): Promise<LeaveResult> => {
    const decided_at = beginDecision(id, isFromHome)
    const change = { status: decision, decided_by: directorId, decided_at, updated_at: decided_at, decision_note: note?.trim() || null }
    try {
      const update = backendClient.from('leave_requests').update(change).eq('id', id).eq('status', 'kutilmoqda').select(COLUMNS)
      const { data } = await withTimeout(update.throwOnError())
      const decided = data[0] ?? (await findEarlierTry(id, directorId))
      if (decided) return await tell(decided)
      completeDecision(id)
      return { ok: false, error: ALREADY_DECIDED }
    } catch (error) {
      return { ok: false, error: toFriendlyError(error) }
    }
  })
  return result ?? { ok: false, error: ALREADY_DECIDED }
}

/** Goes on with the director's decisions that got no answer and yet stand. Answers what became of each. */
export async function finishOwnLeaveDecisions(directorId: string): Promise<LeaveResult[]> {
  const ids = openDecisionIds()
  if (ids.length === 0) return []
  try {
    const { data } = await withTimeout(backendClient.from('leave_requests').select(COLUMNS).in('id', ids).throwOnError())
    const open = data.filter((leave) => findOwnDecision(leave, directorId))
    const results = await Promise.all(open.map((leave) => decideAlone(leave.id, () => tell(leave))))
    return results.filter((result) => result !== undefined)
  } catch (error) {
    logFailure('finishOwnLeaveDecisions', error) // the next reading tries again
    return []
  }
}

async function findEarlierTry(id: string, directorId: string): Promise<Leave | undefined> {
  const { data } = await withTimeout(backendClient.from('leave_requests').select(COLUMNS).eq('id', id).throwOnError())
  return data.find((leave) => findOwnDecision(leave, directorId))
}

async function tell(leave: Leave): Promise<LeaveResult> {
  const { id, user_id, status, boshlanish_sana, tugash_sana, profiles } = leave
  const isFromHome = findOwnDecision(leave, leave.decided_by)?.isFromHome
  const words = isFromHome ? wordsOfHome(leave) : wordsOfPage(leave)
  await sendNotices([user_id], { ...words, type: 'leave_decision', link: '/leave' })
  if (isFromHome) {
    const action = status === 'tasdiqlangan' ? 'APPROVE' : 'REJECT'
    const details = { employee: profiles?.ism ?? null, dates: `${boshlanish_sana} - ${tugash_sana}` }
    await writeAudit({ action, table_name: 'leave_requests', record_id: id, details })
  }
  completeDecision(id)
  return { ok: true, status }
}

function wordsOfHome({ status, boshlanish_sana, tugash_sana }: Leave) {
  const isGranted = status === 'tasdiqlangan'
  return {
    title: isGranted ? "So'rov tasdiqlandi ✅" : "So'rov rad etildi ❌",
    message: `${boshlanish_sana} - ${tugash_sana} dam olish so'rovingiz ${isGranted ? 'tasdiqlandi' : 'rad etildi'}.`,
  }
}

function wordsOfPage({ status, boshlanish_sana, tugash_sana, decision_note }: Leave) {
  const isGranted = status === 'tasdiqlangan'
  const days = `(${boshlanish_sana} → ${tugash_sana})`
  const reason = decision_note ? `\nSabab: ${decision_note}` : ''
  return {
    title: isGranted ? "Ta'til tasdiqlandi ✅" : "Ta'til rad etildi ❌",
    message: `Ta'til so'rovingiz Direktor tomonidan ${isGranted ? 'tasdiqlandi' : 'rad etildi'} ${days}.${reason}`,
  }
}
