import { afterAll, beforeAll, expect, it } from 'vitest'
import { day, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

it("deletes a doctor's payment with its expense", async () => {
  const branch = await test.newBranch()
  const expense = await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 30, turi: 'Doctor Bonus' })
  const own = { pharmacy_id: test.pharmacy.id, branch_id: branch.id }
  const doctor_id = await test.insert('doctors', { ...own, ism: 'Karim' })
  const paid = { ...own, doctor_id, amount: 30, sana: day, transaction_date: day, expense_id: expense }
  await test.remove('doctor_bonus_payments', await test.insert('doctor_bonus_payments', paid))
  expect(await branch.cash()).toEqual([])
  expect(await branch.balances()).toMatchObject({ cash: 0 })
})
