import { logFailure } from '#/core/backend/requests'
import { readStoredSessionUser, sessionStore } from '#/core/backend/storedSession'
import { isAuthorShutOut } from '#/core/offline/retryRules'
import { runAlone } from '#/core/offline/syncLock'
import { halfDoneKey, listHalfDone, tellHalfDone } from './halfDone'

/**
 * For entries of several records that count only together but are written one after the other. The device remembers each of them until all
 * its records stand or none, also when the application is closed in between.
 *
 * `settle` sees to what was left, when `registerHalfDone` knows the name. While it fails it is called again. Everybody's entries wait for
 * himself. Other open pages leave an entry alone until the page that has begun it is closed.
 */
export function rememberHalfDone<Entry>(name: string, settle: (id: string, entry: Entry) => Promise<unknown>) {
  const readOwner = () => readStoredSessionUser()?.id
  /** Their dialog sees to them itself. */
  const inHand = new Set<string>()
  const settling = new Map<string, Promise<void>>()
  /** What this page has begun: where it is stored, and how other pages get at it. */
  const own = new Map<string, { key: string; release: () => void }>()

  /** Answers when no other page can settle the entry any more. */
  function keepFromOthers(id: string, key: string): Promise<unknown> {
    own.set(id, { key, release: () => {} })
    return new Promise((resolve) => {
      const hold = () => new Promise<void>((release) => resolve(own.set(id, { key, release })))
      runAlone(hold, key)
        .catch((error) => logFailure(name, error))
        .finally(() => resolve(undefined))
    })
  }

  function forget(id: string, key: string): void {
    sessionStore.removeItem(key)
    own.get(id)?.release()
    own.delete(id)
    tellHalfDone()
  }

  /** Before the first write. Tried again, an entry stays as it was. */
  async function begin(id: string, entry: Entry): Promise<void> {
    inHand.add(id)
    await settling.get(id)
    const owner = readOwner()
    if (!owner) return // nobody could write anything
    const key = halfDoneKey(name, owner, id)
    if (!own.has(id)) await keepFromOthers(id, key)
    if (sessionStore.getItem(key) === null) sessionStore.setItem(key, JSON.stringify(entry))
  }

  /** All of it stands. */
  function end(id: string): void {
    inHand.delete(id)
    const key = own.get(id)?.key
    if (key) forget(id, key)
  }

  /** Leaves the rest to `settle`. */
  const letGo = (id: string): void => void inHand.delete(id)

  /** Nothing of it stands: only its author can know. To somebody who has signed in meanwhile the backend shows nothing either. */
  function giveUp(id: string): void {
    const owner = readOwner()
    if (owner && own.get(id)?.key === halfDoneKey(name, owner, id)) end(id)
    else letGo(id)
  }

  async function settleOne(owner: string, id: string): Promise<void> {
    const key = halfDoneKey(name, owner, id)
    const stored = sessionStore.getItem(key)
    // Another page may have settled it. To somebody else, or while he is frozen, the backend shows no records to be settled.
    if (stored === null || (await isAuthorShutOut({ user_id: owner })) !== false) return
    await settle(id, JSON.parse(stored))
    if (readOwner() === owner) forget(id, key)
  }

  async function settleAll(): Promise<void> {
    const owner = readOwner()
    if (!owner) return
    for (const id of listHalfDone(name)) {
      if (inHand.has(id) || settling.has(id)) continue
      const settleThis = () => settleOne(owner, id)
      const work = (own.has(id) ? settleThis() : runAlone(settleThis, halfDoneKey(name, owner, id)))
        .catch((error) => logFailure(name, error))
        .finally(() => settling.delete(id))
      settling.set(id, work)
      await work
    }
  }

  return { begin, end, letGo, giveUp, settleAll }
}
