import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier, storeOnce } from '#/core/backend/storeOnce'
import type { ShortageResolution } from '../shortages'

type SettleResult = { ok: true } | { ok: false; error: string }
/** With `earlier`, an attempt had arrived before: that one stands. */
type SubmitResult = { ok: true; earlier?: Earlier; stands: number } | { ok: false; error: string }

// What a resolution leaves of the entry: whatever the user has sent for this day since is the earlier attempt.
const submitOnce = callOnce({
  traces: ({ userId, _branch_id: branch_id, _sana: sana }: ShortageResolution & { userId: string }) =>
    backendClient
      .from('kamomad_actions')
      .select('action, amount, source, employee_id, izoh', { count: 'exact' })
      .match({ created_by: userId, branch_id, sana })
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
  call: ({ userId: _, ...resolution }, signal) => backendClient.rpc('kamomad_submit', resolution).abortSignal(signal).throwOnError(),
})

/** Money moves with a resolution, so one whose answer got lost is not sent a second time. */
export async function submitResolution(resolution: ShortageResolution, userId: string, attempt: string): Promise<SubmitResult> {
  try {
    const outcome = await submitOnce({ ...resolution, userId }, attempt)
    if (!outcome.sent) return { ok: true, stands: resolution._amount }
    return { ok: true, earlier: compareWith(columnsOf(resolution), outcome.row), stands: outcome.row.amount }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

const columnsOf = ({ _action, _amount, _source, _employee_id, _izoh }: ShortageResolution) => ({
  action: _action,
  amount: _amount,
  source: _source,
  employee_id: _employee_id,
  izoh: _izoh,
})

/** A reason is a rejection. */
export type Decision = { id: string; reason: string | null }

export async function decideAction({ id, reason }: Decision, isRepeated: boolean): Promise<SettleResult> {
  const request = reason === null ? { _id: id, _approve: true } : { _id: id, _approve: false, _reason: reason.trim() }
  const status = reason === null ? 'approved' : 'rejected'
  const findDecided = async () =>
    (await backendClient.from('kamomad_actions').select('id').match({ id, status }).maybeSingle().throwOnError()).data
  try {
    await storeOnce(backendClient.rpc('kamomad_decide', request).throwOnError(), findDecided, isRepeated)
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

export async function dismissProblem(kind: string, refId: string, note: string): Promise<SettleResult> {
  try {
    await withTimeout(backendClient.rpc('muammo_dismiss', { _kind: kind, _ref_id: refId, _izoh: note.trim() || null }).throwOnError())
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}
