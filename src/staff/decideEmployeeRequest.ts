import { writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { isTaken, toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { dayAndMonth } from '#/core/days'
import { sendNotices } from '#/core/notices'
import { fmtSom } from '#/core/numberFormat'
import { isPassingFault } from '#/core/offline/classifySyncError'
import { beginDecision, completeDecision, decideAlone, findOwnDecision, openDecisionIds } from './decisions/ownDecisions'
import { type EmployeeRequest, fetchRequesterNames, requestedMoney, reviewerRoleLabel } from './employeeRequests'

export type RequestDecision = 'approved' | 'rejected'
export type DecisionResult = { ok: true; status: string } | { ok: false; error: string }

type Reviewer = { id: string; profile: { ism: string; role: string } | null }
type Decision = {
  request: EmployeeRequest
  decision: RequestDecision
  /** Why it is rejected; the requester reads it. */
  reason?: string
  reviewer: Reviewer
  /** Of the requester, for the journal. */
  employeeName: string | undefined
  /** Where it is decided other than on the page of all requests, for the log. */
  screen?: string
}

export const ALREADY_DECIDED = "So'rov allaqachon ko'rib chiqilgan"

/** Approves or rejects what a colleague asks for. Money that is approved is lent at once, and only once, whoever else approves it too. */
export async function decideEmployeeRequest(entry: Decision): Promise<DecisionResult> {
  const { request, decision, reason, reviewer, employeeName, screen } = entry
  const { id } = request
  if (decision === 'approved' && requestedMoney(request) > 0 && !request.branch_id) return { ok: false, error: 'Filial topilmadi' }
  const result = await decideAlone(id, async () => {
    const { name, role } = await readReviewer(reviewer, screen)
    if (screen) console.info(`[${screen}] reviewer`, reviewer.id, name, role)
    const change = {
      status: decision,
      decided_by: reviewer.id,
      decided_at: beginDecision(id),
      reviewed_by_name: name,
      reviewed_by_role: role,
      rejection_reason: (decision === 'rejected' && reason?.trim()) || null,
    }
    return attempt(async () => {
      const update = backendClient.from('requests').update(change).eq('id', id).eq('status', 'pending').select()
      const { data } = await withTimeout(update.throwOnError())
      const decided = data[0] ?? (await findEarlierTry(id, reviewer.id))
      if (decided) return carryOut(decided, employeeName)
      completeDecision(id)
      return { ok: false, error: ALREADY_DECIDED }
    })
  })
  return result ?? { ok: false, error: ALREADY_DECIDED }
}

/** Goes on with the user's decisions that got no answer and yet stand. Answers what became of each. */
export async function finishOwnDecisions(userId: string): Promise<DecisionResult[]> {
  const ids = openDecisionIds()
  if (ids.length === 0) return []
  try {
    const { data } = await withTimeout(backendClient.from('requests').select().in('id', ids).throwOnError())
    const open = data.filter((request) => findOwnDecision(request, userId))
    const names = await fetchRequesterNames(open)
    const finish = (request: EmployeeRequest) =>
      decideAlone(request.id, async () => {
        // Another reading of the list may have finished it since.
        if (findOwnDecision(request, userId)) return attempt(() => carryOut(request, names.get(request.user_id)))
      })
    return (await Promise.all(open.map(finish))).filter((result) => result !== undefined)
  } catch (error) {
    logFailure('finishOwnDecisions', error) // the next reading tries again
    return []
  }
}

async function attempt(work: () => Promise<DecisionResult>): Promise<DecisionResult> {
  try {
    return await work()
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik yuz berdi') }
  }
}

/** An earlier try of the same reviewer may have arrived without an answer. */
async function findEarlierTry(id: string, userId: string): Promise<EmployeeRequest | undefined> {
  const { data } = await withTimeout(backendClient.from('requests').select().eq('id', id).throwOnError())
  return data.find((request) => findOwnDecision(request, userId))
}

/** Name and role as they are now; the page may have been open for long. */
async function readReviewer({ id, profile }: Reviewer, screen = 'RequestsPage'): Promise<{ name: string; role: string }> {
  const known = { name: profile?.ism.trim() || 'Administrator', role: profile?.role ?? '' }
  try {
    const { data } = await withTimeout(backendClient.from('profiles').select('ism, role').eq('user_id', id).maybeSingle().throwOnError())
    return { name: data?.ism.trim() || known.name, role: data?.role || known.role }
  } catch (error) {
    console.warn(`[${screen}] reviewer profile lookup failed`, error)
    return known
  }
}

/** All that follows from a stored decision. It may run again after a failure. */
async function carryOut(request: EmployeeRequest, employeeName = "Noma'lum"): Promise<DecisionResult> {
  const isApproved = request.status === 'approved'
  const amount = isApproved ? requestedMoney(request) : 0
  if (amount > 0) {
    const refusal = await lend(request, amount)
    if (refusal) return { ok: false, error: refusal }
  }

  const { id, title, reviewed_by_name: reviewer_name, reviewed_by_role: reviewer_role, rejection_reason: reason } = request
  const details = { employee_name: employeeName, title, reviewer_name, reviewer_role }
  if (amount > 0) await writeAudit({ action: 'REQUEST_APPROVED', table_name: 'requests', record_id: id, details: { ...details, amount } })
  if (!isApproved) await writeAudit({ action: 'REQUEST_REJECTED', table_name: 'requests', record_id: id, details: { ...details, reason } })
  await sendNotices([request.user_id], {
    title: isApproved ? "So'rov tasdiqlandi ✅" : "So'rov rad etildi ❌",
    message: describeDecision(request, amount),
    type: 'request',
  })
  completeDecision(id)
  return { ok: true, status: request.status }
}

/** Answers why the money could not be lent; the request then waits for a decision again. */
async function lend({ id, user_id, branch_id, title, decided_by }: EmployeeRequest, amount: number): Promise<string | undefined> {
  // The request's own id: the backend takes it once.
  const loan = { id, user_id, branch_id, miqdor: amount, qoldiq: amount, sabab: `So'rov tasdiqlandi: ${title}`, created_by: decided_by }
  const { error } = await withTimeout(backendClient.from('employee_loans').insert({ ...loan, status: 'active' }))
  if (!error || isTaken(error)) return
  if (isPassingFault(error)) throw error
  const { data } = await withTimeout(backendClient.from('employee_loans').select('id').eq('id', id).throwOnError())
  if (data.length > 0) return
  const undecided = { decided_by: null, decided_at: null, reviewed_by_name: null, reviewed_by_role: null }
  const putBack = backendClient.from('requests').update({ status: 'pending', ...undecided })
  await withTimeout(putBack.eq('id', id).eq('status', 'approved').throwOnError())
  return toFriendlyError(error, 'Xatolik yuz berdi')
}

function describeDecision(request: EmployeeRequest, lent: number): string {
  const { title, start_date, end_date, status, reviewed_by_role, reviewed_by_name, rejection_reason } = request
  const days = start_date && end_date ? ` (${dayAndMonth(start_date)} – ${dayAndMonth(end_date)})` : ''
  const verb = status === 'approved' ? 'tasdiqlandi' : 'rad etildi'
  const money = lent > 0 ? ` ${fmtSom(lent)} berildi.` : ''
  const reason = rejection_reason ? ` Sabab: ${rejection_reason}` : ''
  return `"${title}"${days} so'rovingiz ${reviewerRoleLabel(reviewed_by_role)} ${reviewed_by_name} tomonidan ${verb}.${money}${reason}`
}
