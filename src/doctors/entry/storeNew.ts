import { isRefused, toFriendlyError } from '#/core/backend/errors'
import { type Attempt, storeOnce } from '#/core/backend/storeOnce'

/** A failure after which the record may be there all the same: it has to be sent again as it was. */
export class LostAnswer extends Error {
  override name = 'LostAnswer'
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
    throw isRefused(error) ? error : new LostAnswer(toFriendlyError(error))
  }
}
