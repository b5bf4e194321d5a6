import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { isChanged, storeOnce } from '#/core/backend/storeOnce'
import { fmtSom } from '#/core/numberFormat'
import type { ShortageResolution } from '../shortages'

export type SettleResult = { ok: true } | { ok: false; error: string }
/** `correction` tells that an earlier entry counts and not this one. */
export type SubmitResult = { ok: true; correction?: string } | { ok: false; error: string }

/** What the user has sent for this day so far. The backend gives each its id, so a lost answer shows only in a new row. */
async function readSent(userId: string, { _branch_id: branch_id, _sana: sana }: ShortageResolution) {
  const actions = backendClient.from('kamomad_actions').select('id, action, amount, source, employee_id, izoh')
  return (await actions.match({ created_by: userId, branch_id, sana }).throwOnError()).data
}

/** Which resolutions there were before an entry was sent for the first time, by its id. */
export type SentBefore = Map<string, readonly string[]>

/**
 * Money moves with a resolution, so one whose answer got lost must not be sent a second time: before another attempt the backend is asked
 * whether the first has arrived.
 */
export async function submitResolution(
  resolution: ShortageResolution,
  userId: string,
  attempt: { id: string; sentBefore: SentBefore },
): Promise<SubmitResult> {
  try {
    const sent = await withTimeout(readSent(userId, resolution))
    const before = attempt.sentBefore.get(attempt.id)
    const arrived = before && sent.find(({ id }) => !before.includes(id))
    if (arrived) return { ok: true, correction: describeCorrection(resolution, arrived) }
    if (!before) {
      const ids = sent.map(({ id }) => id)
      attempt.sentBefore.set(attempt.id, ids)
    }
    await withTimeout(backendClient.rpc('kamomad_submit', resolution).throwOnError())
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

function describeCorrection(resolution: ShortageResolution, { id: _, ...stored }: Awaited<ReturnType<typeof readSent>>[number]) {
  const { _action: action, _amount: amount, _source: source, _employee_id: employee_id, _izoh: izoh } = resolution
  const isSame = !isChanged({ action, amount, source, employee_id, izoh }, stored)
  return isSame ? undefined : `Avval yuborilgani saqlangan: ${fmtSom(stored.amount)}. Keyingi o‘zgartirishlar yozilmadi`
}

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
