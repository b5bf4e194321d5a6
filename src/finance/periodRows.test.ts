import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

test('a year has the expenses of all its days, each once and the oldest first', async () => {
  const { backend, pharmacy } = application
  await backend.database.owner.query(
    `insert into expenses (pharmacy_id, branch_id, miqdor, turi, sana)
     select $1, $2, 1000, 'Transport', day from generate_series(date '2025-12-31', '2027-01-01', '1 day') day`,
    [pharmacy.id, pharmacy.branches[0]],
  )
  const { fetchListedExpenses } = await import('./periodRows')
  const days = (await fetchListedExpenses({ from: '2026-01-01', to: '2026-12-31' })).map(({ sana }) => sana)
  expect([days.length, days[0], days.at(-1)]).toEqual([365, '2026-01-01', '2026-12-31'])
  expect(days).toEqual([...new Set(days)].sort())
})
