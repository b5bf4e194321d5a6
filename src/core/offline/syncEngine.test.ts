import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { TimeoutError } from '#/core/backend/requests'
import type { OutboxPayload, OutboxRecord } from './outbox'

const expense: OutboxPayload = { mode: 'insert', table: 'expenses', row: { branch_id: 'b1', miqdor: 5000, sana: '2026-09-10' } }

/** A page of the application over the database of the device, with its own memory and its own signed-in account. */
async function openPage(account: string | null = 'ali') {
  vi.resetModules()
  const { backendClient } = await import('#/core/backend/client')
  const page = {
    account,
    ...(await import('./outbox')),
    ...(await import('./syncEngine')),
    ...(await import('./refusedWords')),
    ...(await import('./online')),
  }
  const session = () => (page.account ? { user: { id: page.account }, access_token: 'token' } : null)
  vi.spyOn(backendClient.auth, 'getSession').mockImplementation(async () => ({ data: { session: session() }, error: null }) as never)
  vi.stubGlobal('localStorage', { 'sb-x-auth-token': '', getItem: () => JSON.stringify(session()) })
  return page
}

beforeEach(() => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  vi.stubGlobal('fetch', async () => Response.json({ status: 'approved', employee_status: 'active' }))
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('sends the records of the signed-in account and of nobody, oldest first, and leaves the others', async () => {
  const page = await openPage('ali')
  const send = vi.fn<(payload: OutboxPayload, record: OutboxRecord) => Promise<void>>(async () => {})
  page.registerOutboxHandler('CREATE_EXPENSE', send)
  for (const [id, userId] of Object.entries({ first: 'ali', second: 'vali', third: null })) {
    await page.enqueueOutboxRecord('CREATE_EXPENSE', expense, { id, userId })
    await new Promise((resolve) => setTimeout(resolve, 2))
  }
  expect(await page.runOutboxSync()).toEqual({ sent: 2, failed: 0, conflicts: 0, remaining: 0 })
  expect(send.mock.calls.map(([, record]) => record.id)).toEqual(['first', 'third'])
})

test('without a session it only counts, and a session that ends on the way condemns no record', async () => {
  const page = await openPage(null)
  const refuse = vi.fn(async () => {
    page.account = null
    throw { code: '42501', message: 'permission denied' }
  })
  page.registerOutboxHandler('CREATE_EXPENSE', refuse)
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  expect(await page.runOutboxSync()).toEqual({ sent: 0, failed: 0, conflicts: 0, remaining: 2 })
  expect(refuse).not.toHaveBeenCalled()

  page.account = 'ali'
  expect(await page.runOutboxSync()).toEqual({ sent: 0, failed: 1, conflicts: 0, remaining: 2 })
  expect(refuse).toHaveBeenCalledTimes(1)
})

test('what a frozen author has entered waits, and goes out at once when he is back', async () => {
  const page = await openPage()
  const author = { status: 'approved', employee_status: 'frozen' }
  vi.stubGlobal('fetch', async () => Response.json(author))
  page.registerOutboxHandler('CREATE_EXPENSE', async () => {
    if (author.employee_status === 'frozen') throw { code: '23503', message: 'violates foreign key constraint' }
  })
  for (let i = 0; i < 2; i++) await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  for (let minute = 0; minute < 12; minute++) expect(await page.runOutboxSync()).toMatchObject({ failed: 1, conflicts: 0, remaining: 2 })
  author.employee_status = 'active'
  expect(await page.runOutboxSync()).toMatchObject({ sent: 2, remaining: 0 })
})

test('a refusal counts for nothing while nobody can tell whether its author is frozen', async () => {
  const page = await openPage()
  vi.stubGlobal('fetch', async () => new Response(null, { status: 503 }))
  page.registerOutboxHandler('CREATE_EXPENSE', async () => {
    throw { code: '42501', message: 'permission denied' }
  })
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  expect(await page.runOutboxSync()).toMatchObject({ conflicts: 0, remaining: 1 })
})

test('a refusal after an attempt without an answer does not claim that nothing was written', async () => {
  const page = await openPage()
  const answers = [new TypeError('Failed to fetch'), { code: '42501', message: 'permission denied' }]
  page.registerOutboxHandler('CREATE_EXPENSE', async (_payload, { id }) => {
    throw id === 'unanswered' ? answers.shift() : answers.at(-1)
  })
  const words = async () => (await page.listOutboxRecords()).map((record) => page.notWritten(record))
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense, { id: 'unanswered' })
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense, { id: 'refused at once' })
  await page.runOutboxSync()
  await page.patchOutboxRecord('unanswered', { next_attempt_at: 0 })
  await page.runOutboxSync()
  expect(await words()).toEqual(["yozilmagan bo'lishi mumkin", 'yozilmadi'])
})

test('a failed expense is not overtaken by the sale that closes its shift', async () => {
  const page = await openPage()
  const sent: string[] = []
  let isBroken = true
  const send = async (_payload: OutboxPayload, { id }: OutboxRecord) => {
    if (isBroken && id === 'expense') throw new TypeError('Failed to fetch')
    sent.push(id)
  }
  for (const kind of ['CREATE_EXPENSE', 'CREATE_SALE'] as const) page.registerOutboxHandler(kind, send)
  const add = async (kind: 'CREATE_EXPENSE' | 'CREATE_SALE', id: string, branchId: string) => {
    await page.enqueueOutboxRecord(kind, expense, { id, branchId })
    await new Promise((resolve) => setTimeout(resolve, 2))
  }
  await add('CREATE_EXPENSE', 'expense', 'b1')
  await add('CREATE_SALE', 'sale', 'b1')
  await add('CREATE_EXPENSE', 'expense of the next shift', 'b1')
  await add('CREATE_SALE', 'sale elsewhere', 'b2')

  await page.runOutboxSync()
  expect(sent).toEqual(['sale elsewhere'])
  isBroken = false
  await page.patchOutboxRecord('expense', { next_attempt_at: 0 })
  await page.runOutboxSync()
  expect(sent.slice(1)).toEqual(['expense', 'sale', 'expense of the next shift'])
})

test('a sale waits for no record that does not change its shift, and not for ever', async () => {
  const page = await openPage()
  const sent: string[] = []
  for (const kind of ['CREATE_EXPENSE', 'CREATE_SALE'] as const) {
    page.registerOutboxHandler(kind, async (_payload, { id }) => void sent.push(id))
  }
  const notDue = { status: 'failed', next_attempt_at: Date.now() + 60_000 } as const
  const { id: stuck } = await page.enqueueOutboxRecord('CREATE_EXPENSE', expense, { branchId: 'b1' })
  await page.patchOutboxRecord(stuck, { ...notDue, retry_count: 3 })
  for (const kind of ['CREATE_DEBT', 'CREATE_SALE'] as const) {
    const { id } = await page.enqueueOutboxRecord(kind, expense, { branchId: 'b1' })
    await page.patchOutboxRecord(id, notDue)
  }
  await new Promise((resolve) => setTimeout(resolve, 2))
  await page.enqueueOutboxRecord('CREATE_SALE', expense, { id: 'sale', branchId: 'b1' })
  await page.runOutboxSync()
  expect(sent).toEqual(['sale'])
})

test('waits longer after every failure and gives up after the tenth', async () => {
  const page = await openPage()
  page.registerOutboxHandler('CREATE_EXPENSE', async () => {
    throw new Error(`what is that ${'x'.repeat(500)}`)
  })
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  const waits: number[] = []
  for (let attempt = 1; attempt <= 10; attempt++) {
    const [record] = await page.listOutboxRecords()
    if (record) await page.processOutboxRecord(record)
    const [after] = await page.listOutboxRecords()
    if (after?.status === 'failed') waits.push(Math.round((after.next_attempt_at - after.updated_at) / 1000))
  }
  expect(waits).toEqual([5, 15, 30, 60, 120, 300, 300, 300, 300])
  const [given] = await page.listOutboxRecords()
  expect(given).toMatchObject({ status: 'conflict', retry_count: 10 })
  expect(given?.last_error).toMatch(/^Ko‘p urinishdan keyin yuborilmadi: what is that x+$/)
  expect(given?.last_error).toHaveLength(400)
})

test.each([
  ['a backend that is down for hours', { status: 503, message: 'upstream connect error' }],
  ['a database that hangs', new TimeoutError('CREATE_SALE', 30_000)],
  ['code that a new release took away', new TypeError('Failed to fetch dynamically imported module: /assets/queuedSale-1.js')],
])('%s makes no record give up', async (_name, fault) => {
  const page = await openPage()
  page.registerOutboxHandler('CREATE_SALE', async () => {
    throw fault
  })
  await page.enqueueOutboxRecord('CREATE_SALE', expense)
  for (let attempt = 1; attempt <= 20; attempt++) {
    for (const record of await page.listOutboxRecords()) await page.processOutboxRecord(record)
  }
  const [record] = await page.listOutboxRecords()
  expect(record?.status).toBe('failed')
  expect(Math.round(((record?.next_attempt_at ?? 0) - Date.now()) / 60_000)).toBe(5)
})

test('a call that is never answered is tried again and holds up nothing', async () => {
  const page = await openPage()
  page.registerOutboxHandler('CREATE_EXPENSE', () => new Promise(() => {}))
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const run = page.runOutboxSync()
  await expect.poll(async () => (await page.listOutboxRecords())[0]?.status).toBe('sending')
  await vi.advanceTimersByTimeAsync(30_000)
  expect(await run).toMatchObject({ failed: 1, remaining: 1 })
  expect((await page.listOutboxRecords())[0]).toMatchObject({ status: 'failed', retry_count: 1 })
})

test('a full device holds up no sale', async () => {
  const page = await openPage()
  const sent: string[] = []
  page.registerOutboxHandler('CREATE_SALE', async (_payload, { id }) => void sent.push(id))
  for (const id of ['left by a page that died', 'new']) await page.enqueueOutboxRecord('CREATE_SALE', expense, { id })
  await page.setOutboxStatus('left by a page that died', 'sending')
  const fullDisk = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No space left', 'QuotaExceededError')
  })
  expect(await page.runOutboxSync()).toMatchObject({ sent: 2, remaining: 0 })
  fullDisk.mockRestore()
  expect(sent.sort()).toEqual(['left by a page that died', 'new'])
})

test('a refused record is told in the words of its kind, and the screens are read again', async () => {
  const page = await openPage()
  const refreshScreens = vi.fn()
  page.setSyncSuccessListener(refreshScreens)
  const refuse = async () => {
    throw { code: '42501', message: 'permission denied' }
  }
  page.registerOutboxHandler('CREATE_EXPENSE', refuse, ({ branch_id }, role) => ({ text: `${role}: ${branch_id}` }))
  page.registerOutboxHandler('CREATE_DEBT', refuse)
  for (const kind of ['CREATE_EXPENSE', 'CREATE_DEBT'] as const) await page.enqueueOutboxRecord(kind, expense, { branchId: 'b1' })
  expect(await page.runOutboxSync()).toMatchObject({ sent: 0, conflicts: 2, remaining: 0 })
  expect(refreshScreens).toHaveBeenCalledOnce()
  const words = (await page.listOutboxRecords()).map((record) => page.describeRefused(record, 'xodim'))
  expect(await Promise.all(words)).toEqual([{ text: 'xodim: b1' }, { text: 'Telefonda kiritilgan yozuv saqlanmadi.' }])
})

test('a record left half-sent by a page that died is sent by the next run', async () => {
  const page = await openPage()
  const send = vi.fn(async () => {})
  page.registerOutboxHandler('CREATE_SALE', send)
  const { id } = await page.enqueueOutboxRecord('CREATE_SALE', expense, { dedupeKey: 'sale:b:2026-09-10' })
  await page.setOutboxStatus(id, 'sending')
  expect(await page.runOutboxSync()).toMatchObject({ sent: 1, remaining: 0 })
})

test('what a closed page has kept is told once, also when the first try fails', async () => {
  const page = await openPage()
  await page.keepWhileSending('CREATE_EXPENSE', expense, { id: 'taxi', userId: 'ali', branchId: 'b1' })
  vi.stubGlobal('performance', { timeOrigin: Date.now() + 1 }) // another page
  const tell = vi.fn(async () => {}).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  page.onFoundKept('CREATE_EXPENSE', tell)
  for (const _run of [1, 2, 3]) await page.runOutboxSync()
  expect(tell).toHaveBeenCalledTimes(2)
})

test('two pages never send at the same time, and neither do two calls', async () => {
  const [one, two] = [await openPage(), await openPage()]
  let answer = () => {}
  const slow = vi.fn(() => new Promise<void>((resolve) => (answer = resolve)))
  for (const page of [one, two]) page.registerOutboxHandler('CREATE_EXPENSE', slow)
  await one.enqueueOutboxRecord('CREATE_EXPENSE', expense)

  const run = one.runOutboxSync()
  expect(await one.runOutboxSync()).toMatchObject({ sent: 0, remaining: 1 })
  await expect.poll(() => slow).toHaveBeenCalled()
  expect(await two.runOutboxSync()).toMatchObject({ sent: 0, remaining: 1 })
  answer()
  expect(await run).toMatchObject({ sent: 1, remaining: 0 })
  expect(slow).toHaveBeenCalledTimes(1)
})

test('a sign-out during a run ends it and brings nothing back', async () => {
  const page = await openPage()
  const send = vi.fn(async () => {
    await page.clearOutbox()
    throw new TypeError('Failed to fetch')
  })
  page.registerOutboxHandler('CREATE_EXPENSE', send)
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  await page.runOutboxSync()
  expect(send).toHaveBeenCalledTimes(1)
  expect(await page.listOutboxRecords()).toEqual([])
})

test('a network that breaks during a run costs no record an attempt, and the first one stays the first', async () => {
  const page = await openPage()
  const failToFetch = vi.fn(async () => {
    throw new TypeError('Failed to fetch')
  })
  vi.stubGlobal('fetch', failToFetch)
  page.registerOutboxHandler('CREATE_EXPENSE', failToFetch)
  for (let i = 0; i < 3; i++) await page.enqueueOutboxRecord('CREATE_EXPENSE', expense)
  expect(await page.runOutboxSync()).toMatchObject({ failed: 1, remaining: 3 })
  expect(page.isOnline()).toBe(false)
  expect((await page.listOutboxRecords()).map(({ retry_count }) => retry_count)).toEqual([0, 0, 0])
  expect(await page.listDueOutboxRecords()).toHaveLength(3)
})
