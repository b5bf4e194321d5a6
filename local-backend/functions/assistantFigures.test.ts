import { QueryClient } from '@tanstack/react-query'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { tashkentDate } from '#/core/tashkent'
import { type Application, startApplication } from '../../tests/application.ts'

let application: Application

beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

it('answers with the figures of the pages', async () => {
  const { backendClient, pharmacy } = application
  const [branch_id] = pharmacy.branches
  const sana = tashkentDate(Date.now())
  const { id: created_by } = pharmacy.director
  const insert = (table: string, rows: object[]) => pharmacy.director.client.from(table).insert(rows).throwOnError()
  const expense = { branch_id, sana, created_by }
  await insert('expenses', [
    { ...expense, miqdor: 70_000, turi: 'Ijara', source: 'branch' },
    { ...expense, miqdor: 9000, turi: 'Oylik', source: 'director' },
    { ...expense, miqdor: 500, turi: 'Xodimga pul berildi', source: 'branch' },
  ])
  await insert('sales', [
    {
      user_id: created_by,
      branch_id,
      sana,
      naxt: 1_000_000,
      humo: 5,
      click: 40,
      uyga_pul: 300_000,
      qora_kassa: 20_000,
      ortiqcha_summa: 7000,
    },
  ])

  const queries = await import('#/dashboards/adminDashboard/directorPeriodQuery')
  const { computeDirectorTotals } = await import('#/dashboards/directorAnalysis')
  const { salesChannelSum } = await import('#/dashboards/directorOverview')
  const cache = new QueryClient()
  const day = [{ from: sana, to: sana }, 'all', sana] as const
  const period = await cache.fetchQuery(queries.directorPeriodQuery(...day))
  const expenses = await cache.fetchQuery(queries.periodExpensesQuery(...day))
  const totals = computeDirectorTotals({ ...period, expenses }, await cache.fetchQuery(queries.supplierDebtBaseQuery), undefined, 20)

  const answer = async (text: string) =>
    (await backendClient.functions.invoke('ai-assistant', { body: { text, context: null, prev: null } })).data.data.total.value
  expect(await answer('Bugungi foyda')).toBe(totals.sofFoyda)
  expect(await answer('Bugungi savdo')).toBe(period.sales.reduce((sum, sale) => sum + salesChannelSum(sale), 0))
  expect(await answer('Bugungi xarajat')).toBe(79_000)
})
