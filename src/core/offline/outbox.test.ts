/*
 * Runs the outbox against an in-memory IndexedDB, from adding and ordering to refusal, sign-out
 * and the move of early sale copies. Each test loads the modules afresh and reads back what the
 * store holds. The session in localStorage decides whose records are counted and shown, so a test
 * switches accounts by rewriting it.
 */
import { IDBFactory } from 'fake-indexeddb'
import { beforeEach, expect, test, vi } from 'vitest'
import type { OutboxPayload } from './outbox'

const sale: OutboxPayload = { mode: 'insert', table: 'sales', row: { user_id: 'u1', branch_id: 'b1', sana: '2026-09-10' } }
const owner = { userId: 'u1', branchId: 'b1' }
const dedupeKey = 'sale:b1:2026-09-10'

/**
 * Gives fresh module state over the same database: a second call acts as another tab or a restart,
 * with its own entry counter.
 */
async function openPage() {
  vi.resetModules()
  return { ...(await import('./outbox')), ...(await import('./syncStatus')), ...(await import('./pendingSales')) }
}

const signIn = (id: string) => localStorage.setItem('sb-x-auth-token', JSON.stringify({ user: { id } }))

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  signIn('u1')
})

test('a day has one waiting sale of an author, also when two pages add it at once', async () => {
  const [one, two] = [await openPage(), await openPage()]
  // Whichever page's transaction runs second finds the waiting sale and returns its id, so either
  // may report the duplicate and the flags are sorted.
  const added = await Promise.all([one, two].map((page) => page.enqueueOfflineOperation('CREATE_SALE', sale, { ...owner, dedupeKey })))
  expect(new Set(added.map(({ id }) => id)).size).toBe(1)
  expect(added.map(({ duplicate }) => duplicate).sort()).toEqual([false, true])

  // The key counts for its own kind and author, and not for a refused record. Records without one are never merged.
  const isKeptOut = async (...entry: Parameters<typeof one.enqueueOutboxRecord>) => (await one.enqueueOutboxRecord(...entry)).duplicate
  expect(await isKeptOut('CREATE_DEBT', sale, { ...owner, dedupeKey })).toBe(false)
  expect(await isKeptOut('CREATE_SALE', sale, { userId: 'u2', dedupeKey })).toBe(false)
  await one.setOutboxStatus(added[0]?.id ?? '', 'conflict')
  expect(await isKeptOut('CREATE_SALE', sale, { ...owner, dedupeKey })).toBe(false)
  await Promise.all([1, 2].map(() => one.enqueueOutboxRecord('CREATE_EXPENSE', sale)))
  // The refused sale of u1, the debt, the sale of u2, the new sale of u1 and two expenses without
  // a key make six.
  expect(await one.listOutboxRecords()).toHaveLength(6)
})

test('what is entered after the clock was set back still comes last, also after a restart', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-09-10T15:00') })
  let page = await openPage()
  for (const id of ['first', 'second', 'third']) {
    await page.enqueueOutboxRecord('CREATE_EXPENSE', sale, { id })
    vi.setSystemTime(Date.now() - 60 * 60_000)
    // The second entry comes from the same page, whose counter stands at 15:00, so at 14:00 it
    // still gets 15:00 plus 1 ms.
    if (id === 'first') continue
    page = await openPage()
    // A new page counts from zero. Listing the stored records lifts its counter to the newest of
    // them, or the third entry would take the time of the set-back clock.
    await page.refreshOutboxCounts()
  }
  vi.useRealTimers()
  expect((await page.listOutboxRecords()).map(({ id }) => id)).toEqual(['first', 'second', 'third'])
})

test('a record that is added again, because its sending got no answer, keeps its place', async () => {
  const page = await openPage()
  await page.keepWhileSending('CREATE_EXPENSE', sale, { id: 'first', userId: null, branchId: null })
  await page.enqueueOutboxRecord('CREATE_SALE', sale, { id: 'second' })
  // The same id overwrites the stored record: the status turns from sending to pending, and the
  // entry time is taken over.
  await page.enqueueOutboxRecord('CREATE_EXPENSE', sale, { id: 'first' })
  expect((await page.listOutboxRecords()).map(({ id, status }) => [id, status])).toEqual([
    ['first', 'pending'],
    ['second', 'pending'],
  ])
})

test('an added record is counted at once; unreadable ones and those of others count nowhere', async () => {
  const page = await openPage()
  const { id } = await page.enqueueOfflineOperation('CREATE_SALE', sale, owner)
  // Enqueueing does not wait for the count, so it has to be polled.
  await expect.poll(() => page.getSyncStatus()).toMatchObject({ pending: 1, conflicts: 0 })
  await page.enqueueOutboxRecord('CREATE_EXPENSE', sale)
  await page.enqueueOutboxRecord('CREATE_EXPENSE', sale, { userId: 'u2' })
  await page.enqueueOutboxRecord(7 as never, sale)
  await page.setOutboxStatus(id, 'conflict')
  // The refused sale is the conflict. The expense without an author counts for u1 and is the one
  // pending; that of u2 and the record with a numeric kind fall out.
  expect(await page.refreshOutboxCounts()).toEqual({ pending: 1, conflicts: 1 })
})

test('what was refused is shown to its author alone, through a sign-out, until he closes it', async () => {
  const page = { ...(await openPage()), ...(await import('./refusedRecords')), ...(await import('./clearOfflineData')) }
  const shown = () => page.getRefusedRecords().map(({ last_error }) => last_error)
  await page.keepRefused('CREATE_EXPENSE', sale, owner, 'permission denied')
  expect(shown()).toEqual(['permission denied'])
  await page.clearOfflineData('u1')
  signIn('u2')
  await page.refreshOutboxCounts()
  expect(shown()).toEqual([])
  await page.clearOfflineData('u2')

  signIn('u1')
  await page.refreshOutboxCounts()
  expect(shown()).toEqual(['permission denied'])
  await page.dropRecord(page.getRefusedRecords()[0]?.id ?? '')
  expect([shown(), await page.listOutboxRecords()]).toEqual([[], []])
})

test('a record that was deleted meanwhile does not come back with a change', async () => {
  const page = await openPage()
  const { id } = await page.enqueueOutboxRecord('CREATE_SALE', sale)
  // The patch looks up and writes in one transaction, so it puts nothing back once the record is
  // gone.
  await Promise.all([page.deleteOutboxRecord(id), page.patchOutboxRecord(id, { status: 'failed' })])
  expect(await page.listOutboxRecords()).toEqual([])
})

test('sales that an early version left unsent move into the outbox once', async () => {
  const page = await openPage()
  const row = { id: 's1', user_id: 'u1', branch_id: 'b1', sana: '2026-09-10', naxt: 700 }
  await page.savePendingSaleCopy(row)
  await page.migrateLegacyPendingSales()
  await page.savePendingSaleCopy({ ...row, id: 's2', sana: '2026-09-11' })
  // The first run has set a flag on the device, so this one returns before it reads the copies,
  // and s2 stays unsent.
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
  // Without an author it counts as belonging to whoever signs out, so it goes with ali's.
  await page.enqueueOutboxRecord('CREATE_ATTENDANCE', { mode: 'attendance' })
  await (await import('./clearOfflineData')).clearOfflineData('ali')
  signIn('vali')
  const left = [...(await page.listOutboxRecords()), ...(await page.listPendingSaleCopies())]
  expect(left.map(({ id }) => id)).toEqual(['vali', 'vali'])
})
