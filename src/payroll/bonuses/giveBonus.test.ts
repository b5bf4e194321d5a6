import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application'

let app: Application
/** What happens to the request that stores the expense. */
let expense: 'lost' | 'answer lost' | 'stored' = 'stored'

beforeAll(async () => {
  const send = fetch
  vi.stubGlobal('fetch', async (...[target, options]: Parameters<typeof fetch>) => {
    const isExpense = options?.method === 'POST' && String(target).includes('/expenses')
    if (isExpense && expense === 'lost') throw new TypeError('Failed to fetch')
    const answer = await send(target, options)
    if (isExpense && expense === 'answer lost') throw new TypeError('Failed to fetch')
    return answer
  })
  app = await startApplication('manager')
})
afterAll(() => app.close())

test('a bonus that was left without its expense is taken back, and can still be given again', async () => {
  const { manager, employee, branches } = app.pharmacy
  localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id: manager.id } }))
  const { giveBonus, takeBackBonuses } = await import('./giveBonus')
  const given = async () => (await app.backendClient.from('employee_bonuses').select('amount').order('amount').throwOnError()).data
  const give = (amount: number, id: string, isRepeated = false) => {
    const entry = { userId: employee.id, amount, note: '', day: null, source: branches[0] }
    return giveBonus(entry, { user_id: employee.id, ism: 'Vali', branch_id: branches[0] }, manager.id, { id, isRepeated })
  }

  const [left, arrived] = [crypto.randomUUID(), crypto.randomUUID()]
  expense = 'lost'
  await give(100, left)
  expense = 'answer lost'
  await give(200, arrived)
  expect(await given()).toEqual([{ amount: 100 }, { amount: 200 }])
  await takeBackBonuses()
  await takeBackBonuses()
  expect(await given()).toEqual([{ amount: 200 }])
  // Its giver was told of no success.
  const { rows } = await app.backend.database.owner.query('select message from notifications where user_id = $1', [manager.id])
  expect(rows).toEqual([{ message: expect.stringContaining("200 so'm") }])

  expense = 'stored'
  for (const [amount, id] of [
    [100, left],
    [200, arrived],
  ] as const)
    expect(await give(amount, id, true)).toMatchObject({ ok: true })
  expect(await given()).toEqual([{ amount: 100 }, { amount: 200 }])
  const { data } = await app.backendClient.from('expenses').select('miqdor').order('miqdor').throwOnError()
  expect(data).toEqual([{ miqdor: 100 }, { miqdor: 200 }])
})
