import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let app: Application
beforeAll(async () => {
  app = await startApplication('director')
})
afterAll(() => app.close())

test("a month's expired goods that a colleague has entered are replaced only by somebody who has seen them", async () => {
  const { storeAssetAction } = await import('./assetActions')
  const { todayYmd } = await import('#/core/days')
  const { branches, manager } = app.pharmacy
  const [branchId] = branches
  const enter = (amount: number, seen: number) =>
    storeAssetAction({ branchId, action: 'expired', amount, note: '', seen }, crypto.randomUUID(), false)
  const month = { branch_id: branchId, year: Number(todayYmd().slice(0, 4)), month: Number(todayYmd().slice(5, 7)) }
  await manager.client
    .from('expired_products')
    .insert({ ...month, amount: 100, sana: todayYmd(), created_by: manager.id })
    .throwOnError()

  expect(await enter(50, 0)).toMatchObject({ ok: false, error: expect.stringContaining("hozirgina o'zgartirilgan") })
  for (const amount of [50, 70]) expect(await enter(amount, 100)).toEqual({ ok: true })
  expect(await app.backendClient.from('expired_products').select('amount').match(month)).toMatchObject({ data: [{ amount: 70 }] })
})
