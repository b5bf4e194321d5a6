import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Application, startApplication } from '../../tests/application.ts'
import type { BalanceEvent } from './branchBalance'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

test('a period lists the entries that it sums up, whichever apostrophe their notes have', async () => {
  const { backend, pharmacy } = application
  const { queryClient } = await import('#/core/query/queryClient')
  const { balanceHistoryQuery, balancePeriodQuery } = await import('./useBranchBalanceHistory')
  const branchId = pharmacy.branches[0]
  const entries = [
    ['deposit', 70, '2026-04-30', null, null],
    ['adjust', 80, '2026-05-01', 'Qo‘lda tahrirlash', null],
    ['adjust', 95, '2026-05-03', null, null],
    ['adjust', 90, '2026-05-02', "Qo'lda tahrirlash: yil boshi", null], // entered late
    ['transfer_out', 60, '2026-05-04', null, 'pending'],
  ]
  for (const entry of entries)
    await backend.database.owner.query(
      `insert into branch_asset_logs (pharmacy_id, branch_id, type, amount, delta, balance_after, sana, note, transfer_status)
       values ($1, $2, $3, 10, 10, $4, $5, $6, $7)`,
      [pharmacy.id, branchId, ...entry],
    )

  const asked = { scope: 'director', branchId, from: '2026-05-01', to: '2026-05-31' }
  const { rows, priorBalance } = await queryClient.fetchQuery(balancePeriodQuery(asked))
  expect([priorBalance, ...rows.map((row) => row.balance_after)]).toEqual([70, 80, 90, 95])

  const listed = async (event: BalanceEvent) =>
    (await queryClient.fetchInfiniteQuery(balanceHistoryQuery(asked, event))).pages.flat().map((row) => row.balance_after)
  expect([await listed('all'), await listed('inventory'), await listed('adjust'), await listed('deposit')]).toEqual([
    [95, 90, 80],
    [90, 80],
    [95],
    [],
  ])
})
