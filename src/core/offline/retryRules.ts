import { readStoredSessionUser } from '#/core/backend/storedSession'
import { fetchProfile, isShutOut } from '#/core/session/profile'
import { classifySyncError, isPassingFault, noteError, readError } from './classifySyncError'
import { isOf, type OutboxRecord } from './outbox'

const WAITS_MS = [5, 15, 30, 60, 120, 300].map((seconds) => seconds * 1000)
const LONGEST_WAIT_MS = Math.max(...WAITS_MS)
const MOST_ATTEMPTS = 10

/** Nothing waits longer than the longest wait, unless the phone's clock was set back meanwhile. */
export function hasWaited({ next_attempt_at }: OutboxRecord, now: number): boolean {
  const wait = next_attempt_at - now
  return wait <= 0 || wait > LONGEST_WAIT_MS
}

/**
 * Once its author's session is gone, and while he is frozen or archived, the backend refuses whatever comes. Undefined when nobody can tell
 * for the moment: only what is refused of somebody who is known to be active is refused for good.
 */
export async function isAuthorShutOut(record: { user_id: string | null }): Promise<boolean | undefined> {
  const signedIn = readStoredSessionUser()?.id
  if (!signedIn || !isOf(signedIn, record)) return true
  const author = await fetchProfile(signedIn)
  return author ? isShutOut(author) : undefined
}

const isWithoutVerdict = async (record: OutboxRecord, error: unknown): Promise<boolean> =>
  isPassingFault(error) || (await isAuthorShutOut(record)) !== false

/** The backend will never take the record. */
export const isRefusal = async (record: OutboxRecord, error: unknown): Promise<boolean> =>
  classifySyncError(error, record.operation_type).resolution === 'conflict' && !(await isWithoutVerdict(record, error))

type AfterFailure =
  /** The backend has it already, or it is not worth keeping. */
  | { result: 'sent' }
  | { result: 'failed'; changes: Partial<OutboxRecord> }
  /** Nobody sends it again. */
  | { result: 'conflict'; reason: 'conflict' | 'max_attempts'; changes: Partial<OutboxRecord> }

/** What becomes of a record that could not be sent. */
export async function judgeFailure(record: OutboxRecord, error: unknown): Promise<AfterFailure> {
  const { resolution, message } = classifySyncError(error, record.operation_type)
  const isNoVerdict = await isWithoutVerdict(record, error)
  if (resolution === 'retry' || isNoVerdict) return tryAgainLater(record, error, isNoVerdict)
  if (resolution === 'done') return { result: 'sent' }
  // Who has been moved to another branch may neither write there any more nor look whether an earlier attempt has arrived.
  const may_be_stored = (record.may_be_stored || record.status === 'sending') && readError(error).code === '42501'
  return { result: 'conflict', reason: 'conflict', changes: { ...noteError(error, message), status: 'conflict', may_be_stored } }
}

function tryAgainLater(record: OutboxRecord, error: unknown, isNoVerdict: boolean): AfterFailure {
  const { message } = readError(error)
  const failures = record.retry_count + 1
  // A backend that is down for an evening lengthens the waits, but must not cost the sales of that evening. Nor can the record be given
  // up that only says "send the attendance".
  const goesOn = isNoVerdict || record.payload.mode === 'attendance'
  const retry_count = goesOn ? Math.min(failures, WAITS_MS.length) : failures
  if (retry_count >= MOST_ATTEMPTS) {
    const gaveUp = noteError(error, `Ko‘p urinishdan keyin yuborilmadi: ${message}`)
    return { result: 'conflict', reason: 'max_attempts', changes: { ...gaveUp, status: 'conflict', retry_count } }
  }
  const next_attempt_at = Date.now() + (WAITS_MS[retry_count - 1] ?? LONGEST_WAIT_MS)
  const may_be_stored = record.may_be_stored || isPassingFault(error)
  return { result: 'failed', changes: { ...noteError(error, message), status: 'failed', retry_count, next_attempt_at, may_be_stored } }
}
