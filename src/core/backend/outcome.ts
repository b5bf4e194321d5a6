import { toFriendlyError } from './errors'
import { withTimeout } from './requests'

export type Outcome = { ok: true } | { ok: false; error: string }

/** How a write has ended, in words for the user. A form must not wait for ever for a network that has died. */
export async function outcomeOf(write: PromiseLike<unknown>, fallback?: string): Promise<Outcome> {
  try {
    await withTimeout(write)
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, fallback) }
  }
}
