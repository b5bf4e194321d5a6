import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'

export type Outcome = { ok: true } | { ok: false; error: string }

/** How a write has ended, in words for the user. */
export async function outcomeOf(write: PromiseLike<unknown>): Promise<Outcome> {
  try {
    await withTimeout(write)
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik') }
  }
}
