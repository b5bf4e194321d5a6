import { toFriendlyError } from '#/core/backend/errors'
import { storeOnce } from '#/core/backend/storeOnce'

/** One press of a save button: what it writes carries the id. When it repeats an earlier press, that one may have arrived. */
export type Attempt = { id: string; isRepeated: boolean }

/** A failure after which the record may be there all the same: it has to be sent again as it was. */
export class LostAnswer extends Error {
  override name = 'LostAnswer'
}

/** What the backend itself has refused carries a code. A request that was broken off has one too, but it is a number. */
export function isRefusal(error: unknown): error is { code: string } {
  const code = (error as { code?: unknown } | null)?.code
  return typeof code === 'string' && code !== ''
}

/** Inserts what this attempt is about, unless an earlier one has done so. */
export async function storeNew<Answer, Found>(
  insert: PromiseLike<Answer>,
  find: () => PromiseLike<Found | null>,
  { isRepeated }: Attempt,
): Promise<Answer | Found> {
  try {
    return await storeOnce(insert, find, isRepeated)
  } catch (error) {
    throw isRefusal(error) ? error : new LostAnswer(toFriendlyError(error))
  }
}
