import { IDBFactory } from 'fake-indexeddb'
import { openDB } from 'idb'
import { beforeEach, expect, test, vi } from 'vitest'

const NAME = 'volmira_offline'

/** A fresh start of the application over what the device holds. */
async function start() {
  vi.resetModules()
  return import('./localDatabase')
}

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
})

test('a fresh device gets all stores, and first callers share one connection', async () => {
  const { getOfflineDb, REQUIRED_STORES } = await start()
  const [first, second] = await Promise.all([getOfflineDb(), getOfflineDb()])
  expect(first).toBe(second)
  expect(first.version).toBe(5)
  expect([...first.objectStoreNames].sort()).toEqual([...REQUIRED_STORES].sort())
})

test('an outbox of the early layout is replaced and the other stores keep their records', async () => {
  const old = await openDB(NAME, 2, {
    upgrade(database) {
      database.createObjectStore('offline_queue', { keyPath: 'queue_id' })
      database.createObjectStore('pending_sales', { keyPath: 'id' })
    },
  })
  await old.put('offline_queue', { queue_id: 1 })
  await old.put('pending_sales', { id: 'sale' })
  old.close()

  const { runInStore } = await start()
  const outbox = await runInStore('offline_queue', 'readonly', async (store) => ({
    keyPath: store.keyPath,
    indexes: [...store.indexNames],
    records: await store.count(),
  }))
  expect(outbox).toEqual({ keyPath: 'id', indexes: ['by_dedupe', 'by_status', 'by_type'], records: 0 })
  expect(await runInStore('pending_sales', 'readonly', (store) => store.count())).toBe(1)
})

test('a missing store is added, and the database opens at every later start', async () => {
  const damaged = await openDB(NAME, 5, { upgrade: (database) => void database.createObjectStore('native_kv', { keyPath: 'key' }) })
  damaged.close()
  for (let run = 1; run <= 3; run++) {
    const { getOfflineDb, REQUIRED_STORES } = await start()
    const database = await getOfflineDb()
    expect([database.version, database.objectStoreNames.length]).toEqual([6, REQUIRED_STORES.length])
    database.close()
  }
})

test('a failed or closed connection is replaced at the next call', async () => {
  const { getOfflineDb, runInStore } = await start()
  const open = vi.spyOn(indexedDB, 'open').mockImplementationOnce(() => {
    throw new Error('disk full')
  })
  await expect(getOfflineDb()).rejects.toThrow('disk full')
  open.mockRestore()
  await getOfflineDb()

  // Another page upgrades the database and closes again.
  ;(await openDB(NAME, 7)).close()
  const count = () => runInStore('native_kv', 'readonly', (store) => store.count())
  expect(await count()).toBe(0)

  // The browser closes the connection and tells nobody.
  ;(await getOfflineDb()).close()
  expect(await Promise.all([count(), count()])).toEqual([0, 0])
})

test('an upgrade that another page blocks fails with a word why and blocks nobody later', async () => {
  const stubborn = await openDB(NAME, 1)
  const { getOfflineDb } = await start()
  await expect(getOfflineDb()).rejects.toThrow('IndexedDB upgrade blocked — close other tabs and retry.')
  stubborn.close()
  expect((await getOfflineDb()).version).toBe(5)
  ;(await openDB(NAME, 6)).close()
})

test('work that fails half-way leaves nothing behind', async () => {
  const { runInStore } = await start()
  const work = runInStore('native_kv', 'readwrite', async (store) => {
    await store.put({ key: 'half' })
    throw new Error('stopped')
  })
  await expect(work).rejects.toThrow('stopped')
  expect(await runInStore('native_kv', 'readonly', (store) => store.count())).toBe(0)
})

test('what an iPhone breaks off when it stops or ends the process of the databases is done anew', async () => {
  const { runInStore } = await start()
  const lost = new DOMException('Attempt to get a record from database without an in-progress transaction', 'UnknownError')
  const work = vi.fn(async (store) => store.count()).mockRejectedValueOnce(lost)
  expect(await runInStore('offline_queue', 'readonly', work)).toBe(0)
  work.mockRejectedValue(lost)
  await expect(runInStore('offline_queue', 'readonly', work)).rejects.toThrow(lost)
})

test('a frozen page holds up no other one, and writes what it has begun when its user comes back', async () => {
  const window = new EventTarget()
  vi.stubGlobal('addEventListener', window.addEventListener.bind(window))
  const tell = (type: string) => window.dispatchEvent(Object.assign(new Event(type), { persisted: true }))
  const { runInStore } = await start()
  const leaveOnce = vi.fn().mockImplementationOnce(() => tell('pagehide'))
  const begun = runInStore('native_kv', 'readwrite', async (store) => {
    await store.put({ key: 'begun' })
    leaveOnce()
  })
  await expect.poll(() => leaveOnce).toHaveBeenCalled()
  const later = runInStore('native_kv', 'readwrite', (store) => store.put({ key: 'later' }))

  const other = await openDB(NAME)
  await other.put('native_kv', { key: 'other' })
  expect(await other.getAllKeys('native_kv')).toEqual(['other'])
  tell('pageshow')
  await Promise.all([begun, later])
  expect(await other.getAllKeys('native_kv')).toEqual(['begun', 'later', 'other'])
  other.close()
})
