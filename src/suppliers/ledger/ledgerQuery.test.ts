import { QueryObserver } from '@tanstack/react-query'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication('manager')
})
afterAll(() => application.close())

test('an open ledger follows the other phones, and reads only what they have changed', async () => {
  const { backend, pharmacy } = application
  const { queryClient } = await import('#/core/query/queryClient')
  const { watchTable } = await import('#/core/query/changeFeed')
  const { invalidateKeys } = await import('#/core/query/tableKeys')
  const { supplierTxQuery } = await import('./ledgerQuery')
  const run = async (sql: string, ...values: unknown[]) => (await backend.database.owner.query<{ id: string }>(sql, values)).rows[0]?.id
  const [own, other] = pharmacy.branches
  const supplier = await run(
    `insert into suppliers (pharmacy_id, nom, supplier_type) values ($1, 'Toshkent Farm', 'expense_based') returning id`,
    pharmacy.id,
  )
  const deliver = (miqdor: number) =>
    run(
      `insert into supplier_transactions (pharmacy_id, supplier_id, branch_id, miqdor, sana, tur) values ($1, $2, $3, $4, '2026-05-05', 'qarz')
       returning id`,
      ...[pharmacy.id, supplier, other, miqdor],
    )
  const first = await deliver(100)
  await deliver(200)

  const asked = vi.spyOn(globalThis, 'fetch')
  const countWholeReads = () => asked.mock.calls.filter(([address]) => /select=id%2Csupplier_id.*id=gt/.test(String(address))).length
  const ledger = new QueryObserver(queryClient, supplierTxQuery(null))
  const stops = [
    ledger.subscribe(() => {}),
    ...(['supplier_transactions', 'suppliers'] as const).map((table) =>
      watchTable('test', { table }, (change) => invalidateKeys(queryClient, [['supplierTx']], change)),
    ),
  ]
  const amounts = () => ledger.getCurrentResult().data?.map(({ miqdor }) => miqdor)
  const follows = (...expected: number[]) => expect.poll(amounts).toEqual(expected)
  await follows(200, 100)

  const third = await deliver(300)
  await follows(300, 200, 100)
  await run('update supplier_transactions set miqdor = 150 where id = $1', first)
  await follows(300, 200, 150)
  await run('update supplier_transactions set is_deleted = true where id = $1', third)
  await follows(200, 150)
  expect(countWholeReads()).toBe(1)

  // His branch decides who sees the rows, and no row tells that.
  const giveTo = (branch_id: string) => pharmacy.director.client.from('suppliers').update({ branch_id }).eq('id', supplier).throwOnError()
  await giveTo(other)
  await follows()
  await giveTo(own)
  await follows(200, 150)
  expect(countWholeReads()).toBe(3)
  for (const stop of stops) stop()
})

test('who has opened many distributors soon follows only the ledger of all again', async () => {
  const { queryClient } = await import('#/core/query/queryClient')
  const { supplierTxQuery } = await import('./ledgerQuery')
  vi.useFakeTimers()
  for (const id of [null, 'one', 'two']) {
    const leave = new QueryObserver(queryClient, { ...supplierTxQuery(id), enabled: false }).subscribe(() => {})
    leave()
  }
  vi.advanceTimersByTime(120_000)
  vi.useRealTimers()
  expect(queryClient.getQueryCache().findAll({ queryKey: ['supplierTx'] })).toMatchObject([
    { queryKey: ['supplierTx', { supplierId: null }] },
  ])
})
