import { isFailedModule } from '#/core/lateCode'
import type { OutboxOperation } from './outbox'

/** "done": the backend has the row, or the record is not worth keeping. "conflict": it will never take the record. */
type SyncVerdict = { resolution: 'done' | 'conflict' | 'retry'; message: string }

const ALREADY_STORED = /duplicate key|already exists|client_event_id/i
const REFUSED_CODES = ['42501', '23514', '23503', '22003', 'P0001']
const REFUSED = /row-level security|permission denied|not authorized|huquq|limit|bloklangan|invalid input/i

/** A backend that lacks a table, column or procedure for the moment; its message may name `client_event_id`. */
const LACKING_CODES = /^(PGRST2\d\d|42703)$/
const TOKEN_CODES = ['PGRST301', 'PGRST303']
const TOKEN_EXPIRED = /jwt expired/i

/** The connection broke, or the limit passed. */
const NO_ANSWER = /fetch|network|timeout|timed out|load failed|failed to send|aborted/i

/** Refused records of these kinds are dropped: nobody could do anything about them. */
const DROPPED_KINDS: OutboxOperation[] = ['CREATE_ATTENDANCE', 'CREATE_REQUEST']

export function classifySyncError(error: unknown, kind: OutboxOperation): SyncVerdict {
  const { code, message } = readError(error)
  if (isPassingFault(error)) return { resolution: 'retry', message }
  if (code === '23505' || ALREADY_STORED.test(message)) return { resolution: 'done', message }
  if (REFUSED_CODES.includes(code) || REFUSED.test(message)) {
    return { resolution: DROPPED_KINDS.includes(kind) ? 'done' : 'conflict', message }
  }
  return { resolution: 'retry', message }
}

/**
 * Such a fault says nothing about the record, whatever words it holds: a proxy's "rate limit" is no credit limit. Nor does code that cannot
 * be loaded: a page left open over a release needs files that are gone.
 */
export function isPassingFault(error: unknown): boolean {
  const { code, status, message } = readError(error)
  const overloaded = status === 429 || status >= 500
  const isUnanswered = !status && !code && NO_ANSWER.test(message)
  const isTokenRefused = TOKEN_CODES.includes(code) || TOKEN_EXPIRED.test(message)
  return overloaded || isUnanswered || isTokenRefused || LACKING_CODES.test(code) || isFailedModule(message)
}

const LONGEST_ERROR = 400

/** What a record keeps of a failure. */
export function noteError(error: unknown, message = readError(error).message) {
  return { last_error: message.slice(0, LONGEST_ERROR), error_code: readError(error).code }
}

export function readError(error: unknown): { code: string; status: number; message: string } {
  const { code, status, message } = (typeof error === 'object' && error !== null ? error : {}) as Record<string, unknown>
  return {
    code: typeof code === 'string' ? code : '',
    status: typeof status === 'number' ? status : 0,
    message: typeof message === 'string' ? message : String(error),
  }
}
