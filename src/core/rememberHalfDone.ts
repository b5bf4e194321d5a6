import { logFailure } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { onLifecycle } from '#/core/lifecycle/lifecycle'

/**
 * For entries of several records that count only together but are written one after the other. The device remembers each of them until all
 * its records stand or none, also when the application is closed in between.
 *
 * `settle` sees to what was left: at the next start, and when the network or the user comes back. While it fails it is called again.
 * Everybody's entries wait for himself.
 */
export function rememberHalfDone<Entry>(name: string, settle: (id: string, entry: Entry) => Promise<unknown>) {
  const ownKey = () => `${name}:${readStoredSessionUser()?.id}`
  /** Their dialog sees to them itself. */
  const inHand = new Set<string>()
  const settling = new Map<string, Promise<void>>()

  function read(): Record<string, Entry> {
    try {
      return JSON.parse(localStorage.getItem(ownKey()) ?? '{}')
    } catch {
      return {}
    }
  }

  function write(begun: Record<string, Entry>): void {
    try {
      localStorage.setItem(ownKey(), JSON.stringify(begun))
    } catch {
      // Without storage only what is broken off suffers.
    }
  }

  function forget(id: string): void {
    const { [id]: _, ...others } = read()
    write(others)
  }

  /** Before the first write. Tried again, an entry stays as it was. */
  async function begin(id: string, entry: Entry): Promise<void> {
    inHand.add(id)
    await settling.get(id)
    write({ [id]: entry, ...read() })
  }

  /** All of it stands, or nothing. */
  function end(id: string): void {
    inHand.delete(id)
    forget(id)
  }

  /** Leaves the rest to `settle`. */
  const letGo = (id: string): void => void inHand.delete(id)

  async function settleAll(): Promise<void> {
    for (const id of Object.keys(read())) {
      // Meanwhile it may have been finished, or somebody else have signed in.
      const entry = read()[id]
      if (entry === undefined || inHand.has(id) || settling.has(id)) continue
      const work = settle(id, entry)
        .then(() => forget(id))
        .catch((error) => logFailure(name, error))
        .finally(() => settling.delete(id))
      settling.set(id, work)
      await work
    }
  }
  onLifecycle((event) => (event === 'online' || event === 'resume') && void settleAll())

  return { begin, end, letGo, settleAll }
}
