import { withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'

type Subject = 'location' | 'position' | 'background' | 'notifications' | 'battery' | 'accuracy' | 'bluetooth'

const ANSWER_LIMIT_MS = 60_000

const waiting = new Map<Subject, Promise<unknown>>()
const askedUsers = new Map<Subject, string | undefined>()
let last: Promise<unknown> = Promise.resolve()
let timeOfEarlier = 0
let askingSince: number | undefined

/**
 * Every question that the phone puts to its user goes through here. They come one after another, for the phone drops the one that comes on
 * top of another, and each waits for its answer, at most a minute. Who asks the same meanwhile shares the answer.
 */
export function askUser<Answer>(about: Subject, ask: () => Promise<Answer>): Promise<Answer> {
  const asked = waiting.get(about)
  if (asked) return asked as Promise<Answer>
  askingSince ??= Date.now()
  const answer = last
    .then(() => withTimeout(ask(), ANSWER_LIMIT_MS, about))
    .finally(() => {
      askedUsers.set(about, readStoredSessionUser()?.id)
      waiting.delete(about)
      if (waiting.size > 0 || askingSince === undefined) return
      timeOfEarlier += Date.now() - askingSince
      askingSince = undefined
    })
  waiting.set(about, answer)
  last = answer.catch(() => {})
  return answer
}

/** Whether the signed-in user has been asked this in this run. Then only what he taps himself asks him again. */
export const wasAsked = (about: Subject): boolean => askedUsers.has(about) && askedUsers.get(about) === readStoredSessionUser()?.id

/** Milliseconds of this run in which questions were open. They count towards no limit of the application's own. */
export const timeAsked = (): number => timeOfEarlier + (askingSince === undefined ? 0 : Date.now() - askingSince)

/** Rejects with the error when `ms` have passed without an answer, not counting the time in which the user was asked something. */
export async function withinUnaskedTime<T>(work: PromiseLike<T>, ms: number, error: () => Error): Promise<T> {
  const end = Date.now() + ms - timeAsked()
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    const look = () => {
      const left = end + timeAsked() - Date.now()
      if (left > 0) timer = setTimeout(look, left)
      else reject(error())
    }
    look()
  })
  try {
    return await Promise.race([work, limit])
  } finally {
    clearTimeout(timer)
  }
}
