import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { SalePayload } from '#/core/offline/pendingSales'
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

const customerReturn = { summa: '60' }
const DAY_TAKEN = 'Ushbu filial va sana uchun savdo allaqachon kiritilgan'
const realFetch = globalThis.fetch
const stored = async () => {
  const { rows } = await backend.database.owner.query('select * from sales where branch_id = $1 and sana = $2', [
    newSale.branch_id,
    newSale.sana,
  ])
  return rows
}

const waiting = async () => (await import('#/core/offline/outbox')).listOutboxRecords('CREATE_SALE')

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
    const { client, id: user_id } = pharmacy.director
    await client.from('sales').insert({ user_id, branch_id: pharmacy.branches[0], sana: newSale.sana ?? '', click: 7 })
    return send()
  })
  const refusal = { ok: false, offline: true, id: expect.any(String) }
  expect(await createSale(newSale)).toEqual({ ...refusal, error: 'Ushbu filial va sana uchun savdo allaqachon kiritilgan' })
  expect(await stored()).toMatchObject([{ click: '7' }])

  const elsewhere = await createSale({ ...newSale, branch_id: pharmacy.branches[1] })
  expect(elsewhere).toEqual({ ...refusal, error: 'Bu amal uchun ruxsat yo‘q' })
})

test('without a network it waits on the device, and gives way when its author enters the day anew', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  const first = await createSale({ ...newSale, customerReturn })
  expect(first).toEqual({ ok: true, offline: true, id: expect.any(String), total_sales: 1200.5 })
  expect(await createSale({ ...newSale, customerReturn })).toEqual({ ...first, id: expect.any(String) })
  const [before] = await waiting()

  const corrected = await createSale({ ...newSale, customerReturn, values: { naxt: 1 } })
  expect(corrected).toEqual({ ok: true, offline: true, id: expect.any(String), total_sales: 1, corrected: 1200.5 })
  const id = corrected.ok ? corrected.id : ''
  const key = { user_id: newSale.user_id, branch_id: newSale.branch_id }
  expect(await waiting()).toMatchObject([
    {
      ...key,
      id,
      entity_id: id,
      created_at: before?.created_at,
      dedupe_key: `sale:${newSale.branch_id}:${newSale.sana}`,
      payload: {
        mode: 'insert',
        table: 'sales',
        row: { ...key, id, sana: newSale.sana, naxt: 1, haqiqiy_naxt: 1 },
        customerReturn: (before?.payload as SalePayload | undefined)?.customerReturn,
      },
    },
  ])
  await createSale({ ...newSale, values: { naxt: 2 } }) // by a form that knows no returns
  expect(await waiting()).toMatchObject([{ payload: { row: { naxt: 2 }, customerReturn: { summa: 60 } } }])
})

test('a correction that is refused at once leaves the waiting sale where it was', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  await createSale(newSale)
  vi.stubGlobal('navigator', { onLine: true })
  const before = await waiting()
  expect(await createSale({ ...newSale, values: { naxt: 1e15 } })).toMatchObject({ ok: false, error: 'Summa juda katta' })
  expect(await waiting()).toEqual(before)
})

test('a sale does not overtake an expense that still waits on the phone', async () => {
  const { enqueueOutboxRecord } = await import('#/core/offline/outbox')
  const { branch_id, sana = '' } = newSale
  const row = { branch_id: branch_id ?? '', miqdor: 5, sana }
  const options = { userId: pharmacy.manager.id, branchId: branch_id }
  await enqueueOutboxRecord('CREATE_EXPENSE', { mode: 'insert', table: 'expenses', row }, options)
  expect(await createSale(newSale)).toMatchObject({ ok: true, offline: true })
  expect(await stored()).toEqual([])
  expect(await waiting()).toMatchObject([{ status: 'pending' }])
})

test('a write that the network swallows is queued, and a device that cannot keep it says so', async () => {
  writesMeet(() => Promise.reject(new TypeError('Failed to fetch')))
  expect(await createSale(newSale)).toMatchObject({ ok: true, offline: true })

  const fullDisk = vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('No space left', 'QuotaExceededError')
  })
  const sale = { ...newSale, sana: '2026-08-31', customerReturn }
  const unanswered = await createSale(sale).catch((error: Error) => error.message)
  vi.stubGlobal('navigator', { onLine: false })
  const unsent = await createSale(sale)
  vi.stubGlobal('navigator', { onLine: true })
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) =>
    input.includes('/customer_returns') ? Promise.reject(new TypeError('Failed to fetch')) : realFetch(input, init),
  )
  const id = uuid()
  const withoutReturn = await createSale({ ...sale, id })
  vi.stubGlobal('fetch', realFetch)
  const whole = await createSale({ ...sale, id })
  fullDisk.mockRestore()
  expect([unanswered, unsent]).toEqual(['TIMEOUT', { ok: false, error: '' }])
  expect(withoutReturn).toMatchObject({
    ok: false,
    error: expect.stringMatching(/^Savdo saqlandi, lekin qaytarish yozilmadi: Server bilan/),
  })
  expect(whole).toMatchObject({ ok: true, returnedOn: '2026-08-31' })

  // Entered again as an attempt without an answer, it is not told as saved while it stays deleted.
  await backend.database.owner.query('update sales set is_deleted = true where id = $1', [id])
  expect(await createSale({ ...sale, id })).toMatchObject({ ok: false, error: expect.stringContaining("keyin o'chirilgan") })
})

test.each([
  ['has not arrived', false, [{ naxt: '500' }], []],
  ['has arrived after all', true, [{ naxt: '5000' }], [{ status: 'conflict', last_error: DAY_TAKEN }]],
])('on a silent network a corrected sale takes the place of one that %s', async (_name, arrives, inTheBooks, onThePhone) => {
  const tried = vi.fn()
  writesMeet(async (send) => {
    if (arrives) await send()
    tried()
    return new Promise(() => {})
  })
  const save = async (naxt: number) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const attempt = createSale({ ...newSale, values: { naxt } })
    const attempts = tried.mock.calls.length
    await expect.poll(() => tried.mock.calls.length).toBe(attempts + 1)
    await vi.advanceTimersByTimeAsync(10_000)
    const result = await attempt
    vi.useRealTimers()
    return result
  }
  expect(await save(5000)).toMatchObject({ ok: true, offline: true, total_sales: 5000 })
  vi.stubGlobal('navigator', { onLine: false })
  expect(await createSale({ ...newSale, values: { naxt: 500 } })).toMatchObject({ ok: true, offline: true, corrected: 5000 })

  vi.stubGlobal('navigator', { onLine: true })
  vi.stubGlobal('fetch', realFetch)
  const { registerOutboxHandler, runOutboxSync } = await import('#/core/offline/syncEngine')
  const { sendQueuedSale } = await import('../queuedSale')
  registerOutboxHandler('CREATE_SALE', sendQueuedSale)
  await runOutboxSync()
  expect([await stored(), await waiting()]).toMatchObject([inTheBooks, onThePhone])
})

const storedReturns = async () => {
  const { rows } = await backend.database.owner.query('select summa, sale_id, sana::text from customer_returns where sana = $1', [
    newSale.sana,
  ])
  return rows
}
test('a sale and its return outlive a page that closes before the answer, and are stored once', async () => {
  const id = crypto.randomUUID()
  let answer = () => {}
  const arrived = vi.fn()
  writesMeet(async (send) => {
    const stored = await send()
    arrived()
    await new Promise<void>((resolve) => (answer = resolve))
    return stored
  })
  const takeBack = vi.fn()
  const saving = createSale({ ...newSale, id, customerReturn }, () => takeBack)
  await expect.poll(() => arrived).toHaveBeenCalled()

  // What the next start does with the record that it finds.
  vi.stubGlobal('fetch', realFetch)
  const { sendQueuedSale } = await import('../queuedSale')
  const [record] = await waiting()
  if (record) await sendQueuedSale(record.payload, record)
  const once = [{ summa: '60', sale_id: id, sana: newSale.sana }]
  expect(await storedReturns()).toEqual(once)

  answer()
  expect(await saving).toMatchObject({ ok: true, id, returnedOn: newSale.sana })
  expect([await stored(), await storedReturns(), await waiting()]).toMatchObject([[{ id }], once, []])
  expect(takeBack).not.toHaveBeenCalled()
})

test.each([502, 503, 429])('an answer %i after the write is no refusal', async (status) => {
  writesMeet(async (send) => {
    await send()
    return Response.json({ message: 'upstream limit exceeded' }, { status })
  })
  expect(await createSale({ ...newSale, customerReturn })).toMatchObject({ ok: true, offline: true })
  expect(await waiting()).toMatchObject([{ status: 'pending', payload: { customerReturn: { summa: 60 } } }])
})

test('a return that alone is refused is told without its sale', async () => {
  const refusal = { code: '42501', message: 'permission denied for table customer_returns' }
  vi.stubGlobal('fetch', (input: string, init?: RequestInit) =>
    input.includes('/customer_returns') ? Response.json(refusal, { status: 403 }) : realFetch(input, init),
  )
  expect(await createSale({ ...newSale, customerReturn })).toMatchObject({ ok: true })
  const [record] = await waiting()
  if (!record) throw new Error('nothing waits')
  const { sendQueuedSale, describeRefusedSale } = await import('../queuedSale')
  await expect(sendQueuedSale(record.payload, record)).rejects.toMatchObject(refusal)
  const { title, text } = await describeRefusedSale({ ...record, last_error: refusal.message }, 'menejer')
  expect(title).toBe('Savdo saqlandi, lekin qaytarish yozilmadi: Bu amal uchun ruxsat yo‘q')
  expect(text).toContain(": telefonda kiritilgan 60 so'm qaytarish yozilmadi.")
})

test('a refused sale leaves the device, and the form gets its entries back', async () => {
  const takeBack = vi.fn()
  const elsewhere = { ...newSale, branch_id: pharmacy.branches[1], customerReturn }
  expect(await createSale(elsewhere, () => takeBack)).toMatchObject({ ok: false })
  expect(takeBack).toHaveBeenCalledOnce()
  expect(await waiting()).toEqual([])
  const { listPendingSaleCopies } = await import('#/core/offline/pendingSales')
  expect((await listPendingSaleCopies()).filter(({ sana }) => sana === newSale.sana)).toEqual([])
})

test('a waiting sale whose day somebody else has entered is refused, and its return is written only when asked for', async () => {
  const { sendQueuedSale, describeRefusedSale } = await import('../queuedSale')
  vi.stubGlobal('navigator', { onLine: false })
  await createSale({ ...newSale, customerReturn })
  vi.stubGlobal('navigator', { onLine: true })
  const { client, id: user_id } = pharmacy.director
  const { branch_id, sana = '' } = newSale
  const { data: first } = await client
    .from('sales')
    .insert({ user_id, branch_id: branch_id ?? '', sana, humo: 1 })
    .select('id')
    .single()
  const [record] = await waiting()
  if (!record) throw new Error('nothing waits')
  await expect(sendQueuedSale(record.payload, record)).rejects.toMatchObject({
    message: 'Ushbu filial va sana uchun savdo allaqachon kiritilgan',
  })
  expect(await storedReturns()).toEqual([])

  const begin = `Chilonzor, ${sana.split('-').reverse().join('.')}: telefonda kiritilgan 1\u00a0201 so'm`
  const words = await describeRefusedSale(record, 'menejer')
  expect(words.text).toBe(`${begin} va 60 so'm qaytarish yozilmadi. Savdoni tekshiring.`)
  await words.action?.run()
  expect(await storedReturns()).toEqual([{ summa: '60', sale_id: first?.id, sana }])
  const [rest] = await waiting()
  if (rest)
    expect(await describeRefusedSale(rest, 'xodim')).toMatchObject({ text: `${begin} yozilmadi. Direktorga ayting.`, action: undefined })
})

test('a return is rounded first, and belongs to the next shift once the day has its sale', async () => {
  const entry = { branch_id: pharmacy.branches[0], sana: newSale.sana ?? '', created_by: pharmacy.manager.id, izoh: '  ' }
  expect(await createCustomerReturn({ ...entry, summa: '0.4' })).toBeNull()
  const sale = await createSale(newSale)
  const sale_id = sale.ok ? sale.id : null
  const id = uuid()
  for (const _attempt of ['unanswered', 'repeated']) {
    expect(await createCustomerReturn({ ...entry, id, summa: 12_345.6, sale_id })).toMatchObject({ id, sana: newSale.sana })
  }
  expect(await createCustomerReturn({ ...entry, summa: 5 })).toMatchObject({ sana: `2026-09-${String(day + 1).padStart(2, '0')}` })
  const { rows } = await backend.database.owner.query('select summa, izoh from customer_returns where summa <> 60 order by created_at')
  expect(rows).toEqual([
    { summa: '12346', izoh: null },
    { summa: '5', izoh: null },
  ])
})
