import { afterAll, beforeAll, expect, it } from 'vitest'
import { day, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

it('sums what was received, paid and returned, of the distributors that the caller sees', async () => {
  const [branch, other] = [await test.newBranch(), await test.newBranch()]
  const own = { pharmacy_id: test.pharmacy.id, branch_id: branch.id }
  const supplier = await test.insert('suppliers', { ...own, nom: 'Asklepiy' })
  const record = { ...own, supplier_id: supplier, sana: day, payment_source: 'branch' }
  for (const row of [
    { tur: 'qarz', miqdor: 70 },
    { tur: 'qarz', miqdor: 30 },
    { tur: 'tolov', miqdor: 40 },
  ]) {
    await test.insert('supplier_transactions', { ...record, ...row })
  }
  await test.insert('supplier_transactions', { ...record, tur: 'tolov', miqdor: 9, is_deleted: true })
  const totals = 'select tur, miqdor::int from supplier_tx_totals() order by tur'
  expect(await test.ask(branch.manager, totals)).toEqual([
    { tur: 'qarz', miqdor: 100 },
    { tur: 'tolov', miqdor: 40 },
  ])
  expect(await test.ask(other.manager, totals)).toEqual([])
})
