import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { isPassingFault } from './classifySyncError'
import {
  dropRecord,
  type EntryOptions,
  enqueueOfflineOperation,
  keepWhileSending,
  letGo,
  type OutboxOperation,
  type OutboxPayload,
} from './outbox'
import { isHeldUp } from './syncEngine'

export type Entry = readonly [kind: OutboxOperation, payload: OutboxPayload, options: EntryOptions & { id: string }]

/** The entry is on the device now, whatever becomes of the page. Answers what is to be done when the backend refuses it. */
export type OnKept = () => () => void

export type Sent<Answer> =
  | { state: 'stored'; answer: Answer }
  /** On the device, until the network is back. */
  | { state: 'waiting' }
  /** The device already held another one with its key, which stays. */
  | { state: 'duplicate' }
  | { state: 'refused'; error: unknown }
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

/** A device that takes longer to keep or delete a record is as good as a full one. */
const DEVICE_LIMIT_MS = 2000
const onDevice = <T>(work: Promise<T>) => withTimeout(work, DEVICE_LIMIT_MS).catch(() => undefined)

/** For what must be possible without a network: it is kept on the device before it is sent, and stays there until the backend has judged it. */
export async function sendOrKeep<Answer>(entry: Entry, send: () => Promise<Answer>, onKept: OnKept): Promise<Sent<Answer>> {
  const [kind, payload, options] = entry
  const { id, userId } = options
  // What the platform says at this moment: the engine's own flag may be a minute old.
  if (navigator.onLine === false) return keep(entry, false)
  const kept = await onDevice(keepWhileSending(...entry))
  const isKept = kept !== undefined
  try {
    if (kept?.duplicate) return { state: 'duplicate' }
    const takeBack = isKept ? onKept() : () => {}
    // A sale closes the shift: what belongs before or behind it keeps its order.
    if (isKept && (await onDevice(isHeldUp(id)))) return await keep(entry, isKept)
    try {
      const answer = await send()
      await onDevice(dropRecord(id))
      return { state: 'stored', answer }
    } catch (error) {
      if (error instanceof NotAllStored) return await keep([kind, error.rest, options], isKept)
      // Once his session has ended the backend refuses whatever the author sends.
      if (isPassingFault(error) || readStoredSessionUser()?.id !== userId) {
        return await keep([kind, payload, { ...options, mayBeStored: true }], isKept)
      }
      await onDevice(dropRecord(id))
      takeBack()
      return { state: 'refused', error }
    }
  } finally {
    letGo(id)
  }
}

/** `isKept`: it is on the device already, and waits there even if it cannot be changed any more. */
async function keep(entry: Entry, isKept: boolean): Promise<{ state: 'waiting' | 'duplicate' | 'lost' }> {
  letGo(entry[2].id)
  try {
    const { duplicate } = await enqueueOfflineOperation(...entry)
    return { state: duplicate ? 'duplicate' : 'waiting' }
  } catch (error) {
    logFailure(entry[0], error)
    return { state: isKept ? 'waiting' : 'lost' }
  }
}
