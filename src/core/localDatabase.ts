import { type IDBPDatabase, type IDBPObjectStore, type IDBPTransaction, openDB } from 'idb'
import { createListeners } from './listeners'

const NAME = 'volmira_offline'
const VERSION = 5

export const ATTENDANCE_QUEUE_STORE = 'attendance_queue'
export const ANALYTICS_EVENTS_STORE = 'analytics_events'

const STORE_KEYS = {
  pending_sales: 'id',
  attendance_queue: 'client_event_id',
  offline_queue: 'id',
  analytics_events: 'id',
  native_kv: 'key',
  offline_snapshots: 'key',
} as const

type StoreName = keyof typeof STORE_KEYS
export const REQUIRED_STORES = Object.keys(STORE_KEYS) as StoreName[]

type Mode = 'readonly' | 'readwrite'
type Durability = 'default' | 'strict'
type Store<M extends Mode> = IDBPObjectStore<unknown, [StoreName], StoreName, M>

let shared: Promise<IDBPDatabase> | undefined

// Safari freezes a page that its user leaves for another one, and what the page has begun here would hold up every later one. So it breaks
// that off, and does it anew when its user comes back to it.
const running = new Set<{ abort(): void }>()
let thaw: Promise<unknown> | undefined
globalThis.addEventListener?.('pagehide', (event) => {
  if (!event.persisted) return
  thaw = new Promise((resolve) => globalThis.addEventListener('pageshow', resolve, { once: true }))
  for (const transaction of running) abort(transaction)
})

const nameOf = (error: unknown): string | undefined => (error as Error | undefined)?.name

/** So Safari calls whatever fails because the phone has stopped or ended the process that keeps its databases. */
const isCutOff = (error: unknown): boolean => nameOf(error) === 'UnknownError'

/** The one connection of the application. A connection that failed or closed is forgotten, so that the next call opens anew. */
export function getOfflineDb(): Promise<IDBPDatabase> {
  if (shared) return shared
  const opening = openWithAllStores()
  const forget = () => {
    if (shared === opening) shared = undefined
  }
  opening.then((database) => {
    database.addEventListener('close', () => {
      forget()
      getOfflineDb().catch(() => undefined) // at once: `localStorage` may have gone, too
    })
    database.addEventListener('versionchange', () => {
      // Another page wants to upgrade and waits for this connection to go.
      database.close()
      forget()
    })
  }, forget)
  shared = opening
  return opening
}

/**
 * Does its work on one store in one transaction, and is done when that is written. A failure of the work undoes all of it.
 * A page that was frozen meanwhile does the work once more, and so does one whose databases Safari has lost under way. "strict" waits until
 * the phone has written to its disk, for what exists nowhere else.
 */
export async function runInStore<T, M extends Mode>(
  name: StoreName,
  mode: M,
  work: (store: Store<M>) => Promise<T>,
  durability: Durability = 'default',
): Promise<T> {
  const lastThaw = thaw
  await lastThaw
  const tryOnce = () => runOnce(name, mode, work, durability)
  try {
    return await tryOnce().catch((error) => {
      if (!isCutOff(error)) throw error
      return tryOnce()
    })
  } catch (error) {
    if (thaw === lastThaw) throw error
    return runInStore(name, mode, work, durability)
  }
}

async function runOnce<T, M extends Mode>(name: StoreName, mode: M, work: (store: Store<M>) => Promise<T>, durability: Durability) {
  const transaction = await beginTransaction(name, mode, durability)
  running.add(transaction)
  const result = work(transaction.objectStore(name) as Store<M>).catch((error) => {
    abort(transaction)
    throw error
  })
  try {
    const [value] = await Promise.all([result, transaction.done])
    return value
  } finally {
    running.delete(transaction)
  }
}

async function beginTransaction<M extends Mode>(name: StoreName, mode: M, durability: Durability) {
  const connection = getOfflineDb()
  try {
    return (await connection).transaction([name], mode, { durability })
  } catch (error) {
    // The browser closes connections of its own accord, and does not always say so.
    if (nameOf(error) !== 'InvalidStateError') throw error
    if (shared === connection) shared = undefined
    return (await getOfflineDb()).transaction([name], mode, { durability })
  }
}

function abort(transaction: { abort(): void }): void {
  try {
    transaction.abort()
  } catch {
    // The failed request has ended it already.
  }
}

async function openWithAllStores(): Promise<IDBPDatabase> {
  const database = await openOfflineDb()
  if (REQUIRED_STORES.every((name) => database.objectStoreNames.contains(name))) return database
  // Stores are only created while the version rises.
  const next = database.version + 1
  database.close()
  return openOfflineDb(next)
}

export async function openOfflineDb(version = VERSION): Promise<IDBPDatabase> {
  try {
    return await openAnyhow(version)
  } catch (error) {
    if (nameOf(error) !== 'VersionError') throw error
    return openAnyhow() // a device whose missing stores were added later stands at a higher version
  }
}

/**
 * An iPhone in a pocket ends the process that keeps Safari's databases. Another one takes its place, but only new documents can reach it: the
 * page itself would open none until it is loaded anew. So it goes through an empty frame.
 */
async function openAnyhow(version?: number): Promise<IDBPDatabase> {
  try {
    return await open(version)
  } catch (error) {
    if (!isCutOff(error)) throw error
    openThroughFrame()
    return open(version)
  }
}

const losses = createListeners<void>('localDatabase')

/** Tells that the phone has ended that process, which also keeps `localStorage`. */
export const onStorageLost = losses.subscribe

let frame: HTMLIFrameElement | undefined

function openThroughFrame(): void {
  frame?.remove()
  frame = document.createElement('iframe')
  frame.hidden = true
  document.documentElement.append(frame)
  const fresh = frame.contentWindow as Window & typeof globalThis
  // `idb` knows the page's own kinds of objects only.
  for (const kind of ['IDBRequest', 'IDBDatabase', 'IDBTransaction', 'IDBObjectStore', 'IDBIndex'] as const)
    Object.setPrototypeOf(fresh[kind].prototype, globalThis[kind].prototype)
  Object.defineProperty(globalThis, 'indexedDB', { value: fresh.indexedDB, configurable: true })
  losses.notify()
}

function open(version?: number): Promise<IDBPDatabase> {
  return new Promise((resolve, reject) => {
    let blocked = false
    openDB(NAME, version, {
      upgrade: (database, _from, _to, transaction) => {
        running.add(transaction)
        createMissingStores(database, transaction)
      },
      blocked: () => {
        blocked = true
        reject(new Error('IndexedDB upgrade blocked — close other tabs and retry.'))
      },
    }).then((database) => {
      // Nobody waits for a late connection any more, and left open it would block the next upgrade.
      if (blocked) database.close()
      else resolve(database)
    }, reject)
  })
}

/** Only adds, so it is safe at any old version. */
function createMissingStores(database: IDBPDatabase, transaction: IDBPTransaction<unknown, string[], 'versionchange'>): void {
  const exists = (name: StoreName) => database.objectStoreNames.contains(name)
  // An early layout of the outbox had another key; its records cannot be replayed.
  if (exists('offline_queue') && transaction.objectStore('offline_queue').keyPath !== 'id') database.deleteObjectStore('offline_queue')

  for (const name of REQUIRED_STORES) {
    if (exists(name)) continue
    const store = database.createObjectStore(name, { keyPath: STORE_KEYS[name] })
    if (name !== 'offline_queue') continue
    store.createIndex('by_type', 'operation_type')
    store.createIndex('by_status', 'status')
    store.createIndex('by_dedupe', 'dedupe_key')
  }
}
