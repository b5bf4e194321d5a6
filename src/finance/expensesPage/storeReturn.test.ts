import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'
import { keepSale } from '../../../tests/keepSale.ts'

let application: Application
const realFetch = globalThis.fetch

beforeAll(async () => {
  application = await startApplication('manager')
})
afterAll(() => application.close())

test('a return does not overtake the sale that waits on the phone and closes its shift', async () => {
  const { storeReturn } = await import('./storeReturn')
  const { branches, manager } = application.pharmacy
  const [branch_id] = branches
  const sana = '2026-09-10'
  await keepSale({ branch_id, user_id: manager.id, sana })
  const save = () => storeReturn({ branch_id, sana, summa: 20, created_by: manager.id }, '00000000-0000-4000-8000-000000000001')
  const returns = async () => (await application.backend.database.owner.query('select sana::text from customer_returns')).rows

  vi.stubGlobal('fetch', async (input: RequestInfo | URL, init?: RequestInit) =>
    String(input).includes('/rest/v1/sales') ? Response.json({ message: 'busy' }, { status: 503 }) : realFetch(input, init),
  )
  expect(await save()).toEqual({ ok: false })
  expect(await returns()).toEqual([])

  vi.stubGlobal('fetch', realFetch)
  expect(await save()).toEqual({ ok: true })
  expect(await returns()).toEqual([{ sana: '2026-09-11' }])
})
