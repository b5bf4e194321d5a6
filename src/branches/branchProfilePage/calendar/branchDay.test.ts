import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from '../../../../tests/application'

let app: Application
beforeAll(async () => {
  app = await startApplication()
})
afterAll(() => app.close())

it("counts a doctor's payment on its own day alone, when the day's sale had closed the shift before", async () => {
  const { backendClient, pharmacy } = app
  const { loadBranchDay } = await import('./branchDay')
  const { buildDayFlowCategories, dayTurnover } = await import('./dayFlow')
  const branch_id = String(pharmacy.branches[0])
  const sana = '2026-09-03'
  const [doctor_id, expense_id] = [crypto.randomUUID(), crypto.randomUUID()]
  await backendClient.from('sales').insert({ branch_id, sana, user_id: pharmacy.director.id, naxt: 500_000 }).throwOnError()
  await backendClient.from('doctors').insert({ id: doctor_id, ism: 'Karim', branch_id }).throwOnError()
  await backendClient.from('expenses').insert({ id: expense_id, branch_id, sana, miqdor: 36_000, turi: 'Doctor Bonus' }).throwOnError()
  const payment = { doctor_id, branch_id, expense_id, amount: 36_000, sana, transaction_date: sana }
  await backendClient.from('doctor_bonus_payments').insert(payment).throwOnError()

  const turnoverOf = async (day: string) => {
    const records = await loadBranchDay(branch_id, day)
    return dayTurnover(day, records.sales, buildDayFlowCategories(records))
  }
  expect([await turnoverOf(sana), await turnoverOf('2026-09-04')]).toEqual([536_000, 0])
})
