import { forgetAttempt } from '#/core/query/unanswered'
import { refusal } from './errors'
import { withTimeout } from './requests'

/** One press of a save button: what it writes carries the id. When it repeats an earlier press, that one may have arrived. */
export type Attempt = { id: string; isRepeated: boolean }

/**
 * Inserts a record. An earlier attempt may have arrived although its answer got lost, and the next one is refused for that very reason:
 * after a repeated attempt the record itself has the last word. While `find` gets no answer the refusal means nothing, so that is the failure.
 */
export async function storeOnce<Answer, Found>(
  insert: PromiseLike<Answer>,
  find: () => PromiseLike<Found | null>,
  isRepeated: boolean,
  limitMs?: number,
): Promise<Answer | Found> {
  try {
    return await withTimeout(insert, limitMs)
  } catch (error) {
    const found = isRepeated && (await withTimeout(find()))
    if (found) return found
    throw error
  }
}

/** Whether the entry differs from what an earlier attempt has stored. */
export const isChanged = <Stored extends object>(entry: { [Field in keyof Stored]?: unknown }, stored: Stored): boolean =>
  (Object.keys(stored) as (keyof Stored)[]).some((field) => String(entry[field] ?? '') !== String(stored[field] ?? ''))

/** How the entry compares with what an earlier attempt has stored. In both cases nothing is added, and the user has to know. */
export type Earlier = 'same' | 'changed'

export const compareWith = <Stored extends object>(entry: { [Field in keyof Stored]?: unknown }, stored: Stored): Earlier =>
  isChanged(entry, stored) ? 'changed' : 'same'

type Booked<Answer, Stored> = { answer: Answer; earlier?: undefined } | { stored: Stored; earlier: Earlier }

/**
 * For procedures that book an id once and confirm it to every later call, whatever that one has asked for. An earlier attempt may have
 * arrived before this one, or have come through with it when the network returned: then `stored` is what stands.
 */
export async function bookOnce<Answer, Stored extends object>(
  entry: { [Field in keyof Stored]?: unknown },
  call: PromiseLike<Answer>,
  find: () => PromiseLike<Stored | null>,
  isRepeated: boolean,
): Promise<Booked<Answer, Stored>> {
  const before: Stored | null = isRepeated ? await withTimeout(find()) : null
  if (before) return { stored: before, earlier: compareWith(entry, before) }
  const answer: Answer = await withTimeout(call)
  const stored: Stored | null = isRepeated ? await withTimeout(find()) : null
  return stored && isChanged(entry, stored) ? { stored, earlier: 'changed' } : { answer }
}

/** For `find`: what has arrived and was deleted since is no success. Saved once more, the entry is a new record. */
export function refuseDeleted({ is_deleted }: { is_deleted: boolean }, id: string): void {
  if (!is_deleted) return
  forgetAttempt(id)
  throw refusal("Bu yozuv saqlangan, keyin o'chirilgan. Kerak bo'lsa, yana bir marta saqlang")
}
