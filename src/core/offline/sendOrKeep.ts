import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { isPassingFault } from './classifySyncError'
import { isOnline, probeBackendHealth } from './online'
import {
  dropRecord,
  type Enqueued,
  type EntryOptions,
  enqueueOfflineOperation,
  keepWhileSending,
  letGo,
  type OutboxOperation,
  type OutboxPayload,
  type OutboxRecord,
  patchOutboxRecord,
} from './outbox'
import { isHeldUp } from './shiftOrder'

export type Entry = readonly [kind: OutboxOperation, payload: OutboxPayload, options: EntryOptions & { id: string }]

/** The entry is on the device now, whatever becomes of the page. Answers what is to be done when the backend refuses it. */
export type OnKept = () => () => void

/** `corrected`: what waited on the device, and was entered anew by this. */
export type Sent<Answer> =
  | { state: 'stored'; answer: Answer; corrected?: OutboxRecord }
  /** On the device, until the network is back. */
  | { state: 'waiting'; corrected?: OutboxRecord }
  /** The device already held another one with its key, which stays. */
  | { state: 'duplicate' }
  | { state: 'refused'; error: unknown }
  /** The backend has a part of it. The rest was refused or got no answer, and the device cannot keep it. */
  | { state: 'partly stored'; error: unknown }
  /** Sent without an answer, and the device cannot keep it: nobody knows whether it has arrived. */
  | { state: 'unanswered' }
  /** Neither sent nor kept. */
  | { state: 'lost' }

/** `send` throws it when the backend has only taken a part: this is left to be sent. */
export class NotAllStored extends Error {
  readonly rest: OutboxPayload

  constructor(rest: OutboxPayload, cause: unknown) {
    super('A part was not stored', { cause })
    this.rest = rest
  }
}

/** By then the author has seen on his screen that his entry waits. */
const UNTIL_READ_MS = 1000

/** A device that takes longer to keep, read or delete a record is as good as a full one. */
const DEVICE_LIMIT_MS = 2000
export const onDevice = <T>(work: Promise<T>) => withTimeout(work, DEVICE_LIMIT_MS).catch(() => undefined)

/** For what must be possible without a network: it is kept on the device before it is sent, and stays there until the backend has judged it. */
export async function sendOrKeep<Answer>(entry: Entry, send: () => Promise<Answer>, onKept: OnKept): Promise<Sent<Answer>> {
  const [kind, payload, options] = entry
  const { id, userId } = options
  const kept = await onDevice(keepWhileSending(...entry))
  try {
    if (kept?.duplicate) return { state: 'duplicate' }
    const takeBack = kept ? onKept() : () => {}
    // What the platform says at this moment: the engine's own flag may be a minute old.
    if (navigator.onLine === false) return await keep(entry, kept)
    // A sale closes the shift: what belongs before or behind it keeps its order.
    if (kept && (await onDevice(isHeldUp(id)))) return await keep(entry, kept)
    // A network that did not answer the last time is asked first, or its user would wait for the limit of every write again.
    if (kept && !isOnline() && !(await probeBackendHealth())) return await keep(entry, kept)
    try {
      const answer = await send()
      await onDevice(dropRecord(id))
      return { state: 'stored', answer, corrected: kept?.corrected }
    } catch (error) {
      if (error instanceof NotAllStored) {
        const rest = await keep([kind, error.rest, options], kept)
        return rest.state === 'lost' ? { state: 'partly stored', error: error.cause } : rest
      }
      // Once his session has ended the backend refuses whatever the author sends.
      if (isPassingFault(error) || readStoredSessionUser()?.id !== userId) {
        const waiting = await keep([kind, payload, { ...options, mayBeStored: true }], kept)
        return waiting.state === 'lost' ? { state: 'unanswered' } : waiting
      }
      await onDevice(dropRecord(id, kept?.corrected))
      takeBack()
      return { state: 'refused', error }
    }
  } finally {
    letGo(id)
  }
}

type Kept = { state: 'waiting'; corrected?: OutboxRecord } | { state: 'duplicate' | 'lost' }

/** `before`: it is on the device already, and waits there even if it cannot be changed any more. */
async function keep([kind, payload, options]: Entry, before?: Enqueued): Promise<Kept> {
  letGo(options.id)
  try {
    // What it corrects has gone by then, and another page may have entered it once more.
    const { corrects } = before ? {} : options
    const { duplicate, corrected } = await enqueueOfflineOperation(kind, payload, { ...options, corrects, isUntold: true })
    setTimeout(() => patchOutboxRecord(options.id, { is_untold: false }).catch(() => false), UNTIL_READ_MS)
    return duplicate ? { state: 'duplicate' } : { state: 'waiting', corrected: before?.corrected ?? corrected }
  } catch (error) {
    logFailure(kind, error)
    return before ? { state: 'waiting', corrected: before.corrected } : { state: 'lost' }
  }
}
