import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { uuid } from '#/core/uuid'
import type { RunningBackend } from '../../../local-backend/server.ts'
import type { Pharmacy } from '../../../local-backend/testPeople.ts'
import { type Application, startApplication } from '../../../tests/application.ts'
import type { createCustomerReturn as CreateCustomerReturn } from '../customerReturns'
import type { createSale as CreateSale, NewSale } from './salesService'

let application: Application
let backend: RunningBackend
let pharmacy: Pharmacy
let createSale: typeof CreateSale
let createCustomerReturn: typeof CreateCustomerReturn
let newSale: NewSale
let day = 0

const realFetch = globalThis.fetch
const stored = async () => {
  const { rows } = await backend.database.owner.query('select * from sales where branch_id = $1 and sana = $2', [
    newSale.branch_id,
    newSale.sana,
  ])
  return rows
}

/** The network as this answers it, for writes of sales only. */
function writesMeet(answer: (send: () => Promise<Response>) => Promise<Response>) {
  vi.stubGlobal('fetch', (input: RequestInfo | URL, init?: RequestInit) => {
    const isWrite = init?.method === 'POST' && String(input).includes('/rest/v1/sales')
    return isWrite ? answer(() => realFetch(input, init)) : realFetch(input, init)
  })
}

beforeAll(async () => {
  application = await startApplication('manager')
  ;({ backend, pharmacy } = application)
  vi.spyOn(console, 'debug').mockImplementation(() => {})
  ;({ createSale } = await import('./salesService'))
  ;({ createCustomerReturn } = await import('../customerReturns'))
})

beforeEach(() => {
  const sana = `2026-09-${String(++day).padStart(2, '0')}`
  newSale = { user_id: pharmacy.manager.id, branch_id: pharmacy.branches[0], sana, values: { naxt: '1000.5', humo: 200, qora_kassa: -5 } }
})

afterEach(async () => {
  vi.useRealTimers()
  vi.stubGlobal('fetch', realFetch)
  vi.stubGlobal('navigator', { onLine: true })
  const { clearOutbox } = await import('#/core/offline/outbox')
  await clearOutbox()
})

afterAll(() => application.close())

test.each([
  [{ user_id: null }, 'Foydalanuvchi aniqlanmadi'],
  [{ branch_id: '' }, 'Filial tanlanmagan (branch_id majburiy)'],
  [{ values: { naxt: -500, humo: 'abc', click: '' } }, 'Kamida bitta savdo qiymati kiritilishi kerak'],
])('refuses %j', async (fields, error) => {
  expect(await createSale({ ...newSale, ...fields })).toEqual({ ok: false, error })
})

test('stores the takings of a day once', async () => {
  expect(await createSale(newSale)).toEqual({ ok: true, id: expect.any(String), total_sales: 1200.5 })
  expect(await stored()).toMatchObject([{ naxt: '1000.5', haqiqiy_naxt: '1000.5', humo: '200', qora_kassa: '0', client_event_id: null }])

  const error = "Ushbu filial va sana uchun savdo allaqachon kiritilgan. Tahrirlash sahifasidan o'zgartiring."
  expect(await createSale(newSale)).toEqual({ ok: false, error })
})

test('the backend decides when two devices pass the check, and about the branch', async () => {
  writesMeet(async (send) => {
    vi.stubGlobal('fetch', realFetch)
    await createSale({ ...newSale, values: { click: 7 } })
    return send()
  })
  const refusal = { ok: false, offline: true, id: expect.any(String) }
  expect(await createSale(newSale)).toEqual({ ...refusal, error: 'Ushbu filial va sana uchun savdo allaqachon kiritilgan' })
  expect(await stored()).toMatchObject([{ click: '7' }])

  const elsewhere = await createSale({ ...newSale, branch_id: pharmacy.branches[1] })
  expect(elsewhere).toEqual({ ...refusal, error: expect.stringContaining('row-level security') })
})

test('without a network it waits on the device, and a second one of the day is reported', async () => {
  const { listOutboxRecords } = await import('#/core/offline/outbox')
  vi.stubGlobal('navigator', { onLine: false })
  const first = await createSale(newSale)
  expect(first).toEqual({ ok: true, offline: true, id: expect.any(String), total_sales: 1200.5 })
  expect(await createSale({ ...newSale, values: { naxt: 1 } })).toMatchObject({ ok: true, offline: true, duplicate: true, total_sales: 1 })

  const id = first.ok ? first.id : ''
  const key = { user_id: newSale.user_id, branch_id: newSale.branch_id }
  expect(await listOutboxRecords('CREATE_SALE')).toMatchObject([
    {
      ...key,
      id,
      entity_id: id,
      dedupe_key: `sale:${newSale.branch_id}:${newSale.sana}`,
      payload: { mode: 'insert', table: 'sales', row: { ...key, id, sana: newSale.sana, naxt: 1000.5, haqiqiy_naxt: 1000.5 } },
    },
  ])
})

test('a write that the network swallows is queued, and a device that cannot keep it says so', async () => {
  writesMeet(() => Promise.reject(new TypeError('Failed to fetch')))
  expect(await createSale(newSale)).toMatchObject({ ok: true, offline: true })

  const fullDisk = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No space left', 'QuotaExceededError')
  })
  expect(await createSale({ ...newSale, sana: '2026-08-31' })).toEqual({ ok: false, error: '' })
  fullDisk.mockRestore()
})

test('an attempt that got no answer is stored once when it is repeated', async () => {
  const sale = { ...newSale, id: crypto.randomUUID() }
  const arrived = vi.fn()
  writesMeet(async (send) => {
    arrived(await send())
    return new Promise(() => {})
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const attempt = createSale(sale).catch((error: Error) => error.message)
  await vi.waitFor(() => expect(arrived).toHaveBeenCalled())
  await vi.advanceTimersByTimeAsync(10_000)
  expect(await attempt).toBe('TIMEOUT')

  vi.useRealTimers()
  vi.stubGlobal('fetch', realFetch)
  expect(await createSale(sale)).toMatchObject({ ok: true, id: sale.id })
  expect(await stored()).toHaveLength(1)
})

test('a return is rounded first, and belongs to the next shift once the day has its sale', async () => {
  const entry = { branch_id: pharmacy.branches[0], sana: newSale.sana ?? '', created_by: pharmacy.manager.id, izoh: '  ' }
  expect(await createCustomerReturn({ ...entry, summa: '0.4' })).toBeNull()
  const sale = await createSale(newSale)
  const sale_id = sale.ok ? sale.id : null
  const id = uuid()
  for (const _attempt of ['unanswered', 'repeated']) {
    expect(await createCustomerReturn({ ...entry, id, summa: 12_345.6, sale_id })).toEqual({ id, sana: newSale.sana })
  }
  expect(await createCustomerReturn({ ...entry, summa: 5 })).toMatchObject({ sana: `2026-09-${String(day + 1).padStart(2, '0')}` })
  const { rows } = await backend.database.owner.query('select summa, izoh from customer_returns order by created_at')
  expect(rows).toEqual([
    { summa: '12346', izoh: null },
    { summa: '5', izoh: null },
  ])
})
