import { runInStore } from '#/core/localDatabase'
import { uuid } from '#/core/uuid'

const OUTBOX = 'volmira-outbox-sync'
const LEASE_MS = 30_000

/**
 * Two pages share one outbox, but only one may send from it; another queue has a name of its own. Does the work when no other page is
 * at it; else answers undefined at once. A page that dies gives the right back by itself.
 */
export function runAlone<T>(work: () => Promise<T>, name = OUTBOX): Promise<T | undefined> {
  const locks = globalThis.navigator?.locks
  if (!locks) return runWithLease(work, name)
  return locks.request(name, { ifAvailable: true }, async (lock) => (lock ? work() : undefined))
}

type Lease = { key: string; value: { page: string; until: number }; updated_at: number }

const page = uuid()

/** Pages over plain http have no locks. There a note in the database runs out unless its page keeps renewing it. */
export async function runWithLease<T>(work: () => Promise<T>, name = OUTBOX): Promise<T | undefined> {
  // A full device cannot keep the note, and must send all the same.
  if (!(await takeLease(name).catch(() => true))) return undefined
  const renewal = setInterval(() => void takeLease(name).catch(() => {}), LEASE_MS / 3)
  try {
    return await work()
  } finally {
    clearInterval(renewal)
    await returnLease(name)
  }
}

function takeLease(name: string): Promise<boolean> {
  return runInStore('native_kv', 'readwrite', async (store) => {
    const now = Date.now()
    const lease: Lease | undefined = await store.get(name)
    const left = (lease?.value.until ?? 0) - now
    // More than a whole lease can only be left when the clock was set back.
    if (lease && lease.value.page !== page && left > 0 && left <= LEASE_MS) return false
    await store.put({ key: name, value: { page, until: now + LEASE_MS }, updated_at: now } satisfies Lease)
    return true
  })
}

async function returnLease(name: string): Promise<void> {
  await runInStore('native_kv', 'readwrite', async (store) => {
    const lease: Lease | undefined = await store.get(name)
    if (lease?.value.page === page) await store.delete(name)
  })
}
