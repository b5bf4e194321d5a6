import { listStoredKeys, readStoredSessionUser, sessionStore } from '#/core/backend/storedSession'
import { uuid } from '#/core/uuid'
import { type Attempt, addEntry, findAttempt, isFresh } from './attempts'

// Everything that was sent and is not known to stand keeps its id on the device, for at most a day: sent again under the same id, it is
// not stored twice. A sign-out leaves it there, for its author may come back. Nobody reads from it what was entered, but for the traces of
// the few calls that take no id.

const account = () => readStoredSessionUser()?.id ?? 'anon'
const ATTEMPT = 'unanswered_'
const TRACES = 'traces_'
const ownKey = (id: string) => `${ATTEMPT}${account()}_${id}`
const tracesKey = (id: string) => `${TRACES}${account()}_${id}`

function read<Stored>(key: string): Stored | undefined {
  try {
    return JSON.parse(sessionStore.getItem(key) ?? '')
  } catch {
    return undefined
  }
}

function listOwnAttempts(): Attempt[] {
  return listStoredKeys(ATTEMPT).flatMap((key) => {
    const attempt = read<Attempt>(key)
    if (attempt && isFresh(attempt, Date.now())) return key.startsWith(ownKey('')) ? [attempt] : []
    // Also those of somebody who does not come back to this device.
    for (const name of [key, key.replace(ATTEMPT, TRACES)]) sessionStore.removeItem(name)
    return []
  })
}

/** The record is known to stand, or to be gone: what is entered from now on is another one. */
export function forgetAttempt(id: string): void {
  sessionStore.removeItem(ownKey(id))
  sessionStore.removeItem(tracesKey(id))
}

/** By what an attempt can be found again where the backend takes no id. It lives as long as the attempt. */
export const keepTraces = (id: string, traces: unknown): void => sessionStore.setItem(tracesKey(id), JSON.stringify(traces))
export const tracesOf = <Traces>(id: string): Traces | undefined => read(tracesKey(id))

/** The ids under which the signed-in user has sent entries of this form that may stand. */
export const listUnanswered = (form: string): string[] =>
  listOwnAttempts().flatMap((attempt) => (attempt.form === form ? [attempt.id] : []))

const sheets = new Map<string, string>()

/** The form is filled in anew. */
export const beginSheet = (form: string): void => void sheets.set(form, uuid())

export function sheetOf(form: string): string {
  if (!sheets.has(form)) beginSheet(form)
  return sheets.get(form) ?? ''
}

/** A draft is taken up: what is entered from now on is still the same entry. */
export function takeUpSheet(form: string, sheet: string): void {
  sheets.set(form, sheet)
}

type Sent = { id: string; isRepeated: boolean; stands: () => void }

/** Gives an entry its id, and keeps it until the record `stands`. It is found by each of its `descriptions`. */
export function beginAttempt(form: string, descriptions: readonly unknown[], about?: unknown): Sent {
  const sheet = sheetOf(form)
  const entered = { form, sheet, prints: descriptions.map(printOf), about: about === undefined ? undefined : printOf(about) }
  const earlier = findAttempt(listOwnAttempts(), entered)
  const id = earlier?.id ?? uuid()
  const keys = [ownKey(id), tracesKey(id)]
  sessionStore.setItem(ownKey(id), JSON.stringify(addEntry(id, earlier, entered, Date.now())))
  return {
    id,
    isRepeated: earlier !== undefined,
    stands: () => {
      // Not by `forgetAttempt`: somebody else may have signed in since.
      for (const key of keys) sessionStore.removeItem(key)
      // While it was on its way another one may have been begun.
      if (sheets.get(form) === sheet) sheets.delete(form)
    },
  }
}

const files = new WeakMap<ArrayBuffer, string>()

/** Files are the same only as files: written as text, every photo equals the next one. */
function nameFile(file: ArrayBuffer): string {
  const name = files.get(file) ?? uuid()
  files.set(file, name)
  return name
}

/** As in drafts, a name that begins with `__` is of what the form only keeps with the entry. */
function describe(name: string, value: unknown): unknown {
  if (name.startsWith('__')) return undefined
  return value instanceof ArrayBuffer ? nameFile(value) : value
}

/** Two numbers of 32 bits: equal entries have the same ones, and the entry cannot be read from them. */
function printOf(entry: unknown): string {
  const text = JSON.stringify(entry, describe) ?? ''
  let [one, other] = [0x811c9dc5, 0x2545f491]
  for (let at = 0; at < text.length; at++) {
    const letter = text.charCodeAt(at)
    one = Math.imul(one ^ letter, 0x01000193)
    other = Math.imul(other + letter, 0x5bd1e995) ^ (other >>> 15)
  }
  return [one, other].map((half) => (half >>> 0).toString(36)).join('-')
}
