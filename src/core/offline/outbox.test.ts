import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import type { OutboxPayload } from './outbox'

const sale: OutboxPayload = { mode: 'insert', table: 'sales', row: { user_id: 'u1', branch_id: 'b1', sana: '2026-09-10' } }
const owner = { userId: 'u1', branchId: 'b1' }
const dedupeKey = 'sale:b1:2026-09-10'

async function openPage() {
  vi.resetModules()
  return { ...(await import('./outbox')), ...(await import('./syncStatus')), ...(await import('./pendingSales')) }
}

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
})

test('a day has one sale, also when two pages add it at once and when the first was refused', async () => {
  const [one, two] = [await openPage(), await openPage()]
  const added = await Promise.all([one, two].map((page) => page.enqueueOfflineOperation('CREATE_SALE', sale, { ...owner, dedupeKey })))
  expect(new Set(added.map(({ id }) => id)).size).toBe(1)
  expect(added.map(({ duplicate }) => duplicate).sort()).toEqual([false, true])

  const [{ id } = { id: '' }] = await one.listOutboxRecords()
  await one.setOutboxStatus(id, 'conflict')
  expect(await one.enqueueOutboxRecord('CREATE_SALE', sale, { dedupeKey })).toEqual({ id, duplicate: true })
  // The key counts for its own kind, and records without one are never merged.
  expect(await one.enqueueOutboxRecord('CREATE_DEBT', sale, { dedupeKey })).toMatchObject({ duplicate: false })
  await Promise.all([1, 2].map(() => one.enqueueOutboxRecord('CREATE_EXPENSE', sale)))
  expect(await one.listOutboxRecords()).toHaveLength(4)
})

test('an added record is counted at once; unreadable ones count nowhere', async () => {
  const page = await openPage()
  const { id } = await page.enqueueOfflineOperation('CREATE_SALE', sale, owner)
  await vi.waitFor(() => expect(page.getSyncStatus()).toMatchObject({ pending: 1, conflicts: 0 }))
  await page.enqueueOutboxRecord('CREATE_EXPENSE', sale)
  await page.enqueueOutboxRecord(7 as never, sale)
  await page.setOutboxStatus(id, 'conflict')
  expect(await page.refreshOutboxCounts()).toEqual({ pending: 1, conflicts: 1 })
  expect(await page.listOutboxRecords()).toHaveLength(2)
})

test('a record that was deleted meanwhile does not come back with a change', async () => {
  const page = await openPage()
  const { id } = await page.enqueueOutboxRecord('CREATE_SALE', sale)
  await Promise.all([page.deleteOutboxRecord(id), page.patchOutboxRecord(id, { status: 'failed' })])
  expect(await page.listOutboxRecords()).toEqual([])
})

test('sales that an early version left unsent move into the outbox once', async () => {
  const storage = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: (key: string) => storage.get(key) ?? null, setItem: storage.set.bind(storage) })
  const page = await openPage()
  const row = { id: 's1', user_id: 'u1', branch_id: 'b1', sana: '2026-09-10', naxt: 700 }
  await page.savePendingSaleCopy(row)
  await page.migrateLegacyPendingSales()
  await page.savePendingSaleCopy({ ...row, id: 's2', sana: '2026-09-11' })
  await page.migrateLegacyPendingSales()

  expect(await page.listOutboxRecords()).toMatchObject([
    { id: 's1', user_id: 'u1', branch_id: 'b1', dedupe_key: dedupeKey, payload: { row } },
  ])
  expect((await page.listPendingSaleCopies()).map(({ id, synced }) => [id, synced])).toEqual([['s2', false]])
})

test('a sign-out deletes the records and sale copies of its user, and those of others wait for their authors', async () => {
  const page = await openPage()
  for (const userId of ['ali', 'vali']) {
    await page.savePendingSaleCopy({ id: userId, user_id: userId, branch_id: 'b1', sana: '2026-09-10' })
    await page.enqueueOutboxRecord('CREATE_EXPENSE', sale, { id: userId, userId })
  }
  await page.enqueueOutboxRecord('CREATE_ATTENDANCE', { mode: 'attendance' })
  await (await import('./clearOfflineData')).clearOfflineData('ali')
  const left = [...(await page.listOutboxRecords()), ...(await page.listPendingSaleCopies())]
  expect(left.map(({ id }) => id)).toEqual(['vali', 'vali'])
})
