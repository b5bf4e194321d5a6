import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'
import type { createExpense as CreateExpense } from './createExpense'
import type { NewExpense } from './expenseForm'

let application: Application
let createExpense: typeof CreateExpense
let expense: NewExpense
let id: string
const realFetch = globalThis.fetch
const sana = '2026-09-10'

const stored = async () => {
  const { rows } = await application.backend.database.owner.query('select miqdor::int from expenses where client_event_id = $1', [id])
  return rows
}
const waiting = async () => (await import('#/core/offline/outbox')).listOutboxRecords('CREATE_EXPENSE')

/** The network as this answers it, for writes of expenses only. */
function writesMeet(answer: (send: () => Promise<Response>) => Promise<Response>) {
  vi.stubGlobal('fetch', (input: RequestInfo | URL, init?: RequestInit) => {
    const isWrite = init?.method === 'POST' && String(input).includes('/rest/v1/expenses')
    return isWrite ? answer(() => realFetch(input, init)) : realFetch(input, init)
  })
}

beforeAll(async () => {
  application = await startApplication('manager')
  ;({ createExpense } = await import('./createExpense'))
})
beforeEach(() => {
  const { branches, manager } = application.pharmacy
  id = crypto.randomUUID()
  expense = { branch_id: branches[0], miqdor: 50, sabab: null, turi: 'Ijara', sana, source: 'branch', created_by: manager.id }
})
afterEach(async () => {
  vi.restoreAllMocks()
  vi.stubGlobal('fetch', realFetch)
  vi.stubGlobal('navigator', { onLine: true })
  await (await import('#/core/offline/outbox')).clearOutbox()
})
afterAll(() => application.close())

test('an expense that arrived before is known by its id', async () => {
  for (const _attempt of ['unanswered', 'repeated']) expect(await createExpense(expense, id)).toEqual({ ok: true, sana })
  expect(await stored()).toEqual([{ miqdor: 50 }])
  expect(await waiting()).toEqual([])
})

test('without an answer it waits on the device, and is not stored twice', async () => {
  writesMeet(async (send) => {
    await send()
    throw new TypeError('Failed to fetch')
  })
  const takeBack = vi.fn()
  expect(await createExpense(expense, id, () => takeBack)).toEqual({ ok: true, isWaiting: true })
  expect(takeBack).not.toHaveBeenCalled()
  const [record] = await waiting()
  expect(record).toMatchObject({ id, status: 'pending', user_id: expense.created_by, branch_id: expense.branch_id })
  vi.stubGlobal('fetch', realFetch)
  const { executeOutboxOperation } = await import('#/core/offline/executor')
  if (record) await executeOutboxOperation(record.payload, record)
  expect(await stored()).toEqual([{ miqdor: 50 }])
})

test('without a network the next start tells of it, unless its author has seen that it waits', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  const setDraftAside = vi.fn(() => () => {})
  expect(await createExpense(expense, id, setDraftAside)).toEqual({ ok: true, isWaiting: true })
  expect(setDraftAside).toHaveBeenCalledOnce()
  expect(await waiting()).toMatchObject([{ id, status: 'pending', is_untold: true }])
  await expect.poll(waiting).toMatchObject([{ is_untold: false }])
})

test('it does not overtake a sale that still waits on the phone', async () => {
  const { enqueueOutboxRecord } = await import('#/core/offline/outbox')
  const row = { branch_id: expense.branch_id, user_id: expense.created_by ?? '', sana, naxt: 5 }
  const owner = { userId: expense.created_by, branchId: expense.branch_id }
  await enqueueOutboxRecord('CREATE_SALE', { mode: 'insert', table: 'sales', row }, owner)
  expect(await createExpense(expense, id)).toEqual({ ok: true, isWaiting: true })
  expect(await stored()).toEqual([])
  expect(await waiting()).toMatchObject([{ id, status: 'pending', may_be_stored: false }])
})

test('what the backend refuses leaves the device, and the form gets its entries back', async () => {
  const takeBack = vi.fn()
  const elsewhere = { ...expense, branch_id: application.pharmacy.branches[1] }
  expect(await createExpense(elsewhere, id, () => takeBack)).toEqual({ ok: false, error: 'Bu amal uchun ruxsat yo‘q' })
  expect(takeBack).toHaveBeenCalledOnce()
  expect(await waiting()).toEqual([])
})

test('a full device without a network says that nothing was saved', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No space left', 'QuotaExceededError')
  })
  expect(await createExpense(expense, id)).toEqual({ ok: false, error: expect.stringContaining('Xarajat saqlanmadi') })
})

test('a full device and a lost answer: the corrected expense is no second one, and its author knows which stands', async () => {
  const put = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No space left', 'QuotaExceededError')
  })
  vi.spyOn(console, 'error').mockReturnValue()
  writesMeet(async (send) => {
    await send()
    throw new TypeError('Failed to fetch')
  })
  expect(await createExpense(expense, id)).toEqual({ ok: false, error: expect.stringContaining('Server javob bermayapti') })
  put.mockRestore()
  vi.stubGlobal('fetch', realFetch)
  const corrected = await createExpense({ ...expense, miqdor: 60 }, id, undefined, true)
  expect(corrected).toEqual({ ok: true, stands: 50, earlier: 'changed' })
  expect(await stored()).toEqual([{ miqdor: 50 }])
})
