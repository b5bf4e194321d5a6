import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { storeOnce } from '#/core/backend/storeOnce'
import type { ShortageResolution } from '../shortages'

export type SettleResult = { ok: true } | { ok: false; error: string }

/** The user's resolutions with this content. The backend gives them their ids, so only their number grows when one arrives. */
async function readSame(userId: string, resolution: ShortageResolution): Promise<string[]> {
  const { _branch_id: branch_id, _sana: sana, _action: action, _amount: amount } = resolution
  const same = backendClient.from('kamomad_actions').select('id, source, employee_id, izoh')
  const { data } = await same.match({ created_by: userId, branch_id, sana, action, amount }).throwOnError()
  return data
    .filter(
      (stored) =>
        stored.source === resolution._source && stored.employee_id === resolution._employee_id && stored.izoh === resolution._izoh,
    )
    .map(({ id }) => id)
}

/** Which resolutions there were before an entry was sent for the first time, by its id. */
export type StoredBefore = Map<string, readonly string[]>

/**
 * Money moves with a resolution, so one whose answer got lost must not be sent a second time: before another attempt the backend is asked
 * whether the first has arrived.
 */
export async function submitResolution(
  resolution: ShortageResolution,
  userId: string,
  attempt: { id: string; storedBefore: StoredBefore },
): Promise<SettleResult> {
  try {
    const stored = await withTimeout(readSame(userId, resolution))
    const before = attempt.storedBefore.get(attempt.id)
    if (before && stored.some((id) => !before.includes(id))) return { ok: true }
    if (!before) attempt.storedBefore.set(attempt.id, stored)
    await withTimeout(backendClient.rpc('kamomad_submit', resolution).throwOnError())
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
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
