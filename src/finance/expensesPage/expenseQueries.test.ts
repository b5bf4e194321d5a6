import { QueryClient } from '@tanstack/react-query'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application

beforeAll(async () => {
  application = await startApplication('manager')
})
afterAll(() => application.close())

test('a chosen period has all of its expenses, also those behind the newest 500', async () => {
  const { expenseHistoryQuery } = await import('./expenseQueries')
  const { branches, manager } = application.pharmacy
  const expense = (sana: string) => ({ branch_id: branches[0], sana, miqdor: 1, turi: 'Ijara', created_by: manager.id })
  const enter = (rows: object[]) => manager.client.from('expenses').insert(rows).throwOnError()
  await enter([expense('2026-10-02'), expense('2026-10-05')])
  for (let hundred = 0; hundred < 5; hundred++) await enter(Array.from({ length: 100 }, () => expense('2026-11-01')))

  const read = async (...period: Parameters<typeof expenseHistoryQuery>) => {
    const found = await new QueryClient().fetchQuery(expenseHistoryQuery(...period))
    return [found.length, found.at(0)?.sana, found.at(-1)?.sana]
  }
  expect(await read()).toEqual([500, '2026-11-01', '2026-11-01'])
  expect(await read({ to: '2026-10-31' })).toEqual([2, '2026-10-05', '2026-10-02'])
  expect(await read({ from: '2026-10-05', to: '2026-11-30' })).toEqual([501, '2026-11-01', '2026-10-05'])
})
