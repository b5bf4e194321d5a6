import { logFailure } from '#/core/backend/requests'
import { listStoredKeys, readStoredSessionUser } from '#/core/backend/storedSession'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { createListeners } from '#/core/listeners'
import { probeBackendHealth, subscribeOnline } from '#/core/offline/online'

/** What was on its way when the network or the page went may still arrive: it must not be taken for lost. */
const ARRIVAL_MS = 5000

type Kind = { names: readonly string[]; settle: () => Promise<unknown> }
const kinds: Kind[] = []
const listeners = createListeners<void>('halfDone')

/** One key for each entry: two pages that write at the same moment do not undo each other's changes. */
export const halfDoneKey = (name: string, owner: string, id: string): string => `${name}:${owner}:${id}`

/** The ids of what the signed-in user has left half done. */
export function listHalfDone(name: string): string[] {
  const owner = readStoredSessionUser()?.id
  if (!owner) return []
  const start = halfDoneKey(name, owner, '')
  return listStoredKeys(start).map((key) => key.slice(start.length))
}

/** For the areas: `settle` sees to all entries that `rememberHalfDone` keeps under these names. Its code is only loaded when there are any. */
export function registerHalfDone(names: readonly string[], settle: Kind['settle']): void {
  kinds.push({ names, settle })
}

export const countHalfDone = (): number => kinds.flatMap(({ names }) => names.flatMap(listHalfDone)).length
export const subscribeHalfDone = listeners.subscribe
export const tellHalfDone = (): void => listeners.notify()

export async function settleHalfDone(): Promise<void> {
  const left = kinds.filter(({ names }) => names.some((name) => listHalfDone(name).length > 0))
  await Promise.all(left.map(({ settle }) => settle().catch((error) => logFailure('settleHalfDone', error))))
  // A network that does not answer is found again by those who look for it.
  if (countHalfDone() > 0) await probeBackendHealth()
}

/** For a signed-in user: now, and whenever the network or he himself comes back. */
export function keepSettling(): () => void {
  const settleSoon = () => void setTimeout(settleHalfDone, ARRIVAL_MS)
  settleSoon()
  const stops = [subscribeOnline((online) => online && settleSoon()), onLifecycle((event) => event === 'resume' && settleSoon())]
  return () => {
    for (const stop of stops) stop()
  }
}
