import { logFailure, withTimeout } from './backend/requests'
import { nativeKvGet, nativeKvSet } from './lifecycle/keyValueStore'
import { onStorageLost } from './localDatabase'

/**
 * Small texts that the device keeps, even if the phone ends the application the next moment. One that cannot be read counts as missing; a
 * full device must not stop anybody's work.
 */
export const deviceStore = {
  get(key: string): string | null {
    try {
      return localStorage.getItem(key)
    } catch {
      return null
    }
  },
  /** False when the device refuses. */
  set(key: string, text: string): boolean {
    try {
      localStorage.setItem(key, text)
    } catch {
      return false
    }
    copySoon()
    return true
  },
  remove(key: string): void {
    try {
      localStorage.removeItem(key)
    } catch {
      return
    }
    copySoon()
  },
  keys(): string[] {
    try {
      return Object.keys(localStorage)
    } catch {
      return []
    }
  },
}

/** What was stored as JSON; null when there is nothing that can be read. */
export function readDeviceJson<T>(key: string): T | null {
  try {
    return JSON.parse(deviceStore.get(key) ?? 'null')
  } catch {
    return null
  }
}

// The browser writes `localStorage` to the disk up to a minute late, and phones end applications without a word. The next start would find
// what stood there before: the session of a colleague who has signed out, an entry as if it had never been sent. So a copy of all of it
// lies in the database, which writes at once.

type Copy = Record<string, string>
const COPY_KEY = 'localStorage'
const CHANGED_AT_KEY = 'qx:changed-at'
/** A phone whose database does not answer starts with what it has. */
const READ_LIMIT_MS = 3000

let isCopying = false
let lastCopy: Copy | undefined
const changedAt = () => Number(deviceStore.get(CHANGED_AT_KEY))

// An iPhone may also end only what keeps `localStorage`. The open page would go on with what stood there half a second earlier. Where nothing
// stands, its user has cleared the device's data.
onStorageLost(() => lastCopy && changedAt() && restore(lastCopy))

/** When it is done, the device knows what the last run has left. Whoever reads at the start waits for that. */
export const recalled: Promise<void> = 'Storage' in globalThis ? recall() : Promise.resolve()

async function recall(): Promise<void> {
  try {
    const copy = await withTimeout(nativeKvGet<Copy>(COPY_KEY), READ_LIMIT_MS, 'deviceStore')
    if (copy) restore(copy)
  } catch (error) {
    logFailure('deviceStore', error)
  }
  copySoon() // a page that was left at once has taken its last copy with it
}

function restore(copy: Copy): void {
  const isNewer = Number(copy[CHANGED_AT_KEY]) > changedAt()
  if (!isNewer) return
  for (const key of deviceStore.keys()) if (!(key in copy)) localStorage.removeItem(key)
  for (const [key, text] of Object.entries(copy)) localStorage.setItem(key, text)
}

/** Once for all changes of a moment. */
function copySoon(): void {
  if (isCopying) return
  isCopying = true
  queueMicrotask(() => {
    isCopying = false
    // By the clock, so that a run in which the database was silent has later changes than its copy; the clock may be set back.
    const moment = Math.max(Date.now(), changedAt() + 1)
    try {
      localStorage.setItem(CHANGED_AT_KEY, String(moment))
      lastCopy = { ...localStorage }
      void nativeKvSet(COPY_KEY, lastCopy)
    } catch {
      // A full device has the older copy.
    }
  })
}
