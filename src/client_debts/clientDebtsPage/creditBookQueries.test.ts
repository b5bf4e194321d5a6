import { type QueryKey, QueryObserver } from '@tanstack/react-query'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

test.each([
  { book: 'a new book', oldPayments: 0 },
  { book: 'a book of years, of which only the newest repayments are read', oldPayments: 2500 },
])('an open page shows what a fresh start would: $book', async ({ oldPayments }) => {
  const { backend, pharmacy } = application
  const { queryClient } = await import('#/core/query/queryClient')
  const { watchTable } = await import('#/core/query/changeFeed')
  const { invalidateKeys } = await import('#/core/query/tableKeys')
  const { debtsQuery, openDebtsQuery, paymentsQuery } = await import('./creditBookQueries')
  const { client, id } = pharmacy.director
  const [branch] = pharmacy.branches
  const run = (sql: string, ...values: unknown[]) => backend.database.owner.query<{ id: string }>(sql, values)
  const lend = async (client_name: string, amount: number) => {
    const own = { id: crypto.randomUUID(), branch_id: branch, employee_id: id, created_by_employee_id: id }
    await client
      .from('client_debts')
      .insert({ ...own, client_name, amount, remaining_amount: amount })
      .throwOnError()
    return own.id
  }
  const pay = (_client_key: string, _amount: number) =>
    client.rpc('apply_client_payment', { _branch_id: branch, _client_key, _amount, _method: 'naxt', _note: null }).throwOnError()

  const old = await lend('Eski mijoz', 10_000)
  await run(
    `insert into client_debt_payments (pharmacy_id, debt_id, branch_id, amount, created_at, payment_date)
     select $1, $2, $3, 1, now() - interval '60 days' - n * interval '1 minute', current_date - 60 from generate_series(1, ${oldPayments}) n`,
    ...[pharmacy.id, old, branch],
  )

  const reads = [debtsQuery, openDebtsQuery, paymentsQuery].map((query) => {
    const observer = new QueryObserver(queryClient, query as { queryKey: QueryKey })
    const readFresh = () => (query.queryFn as (context: object) => Promise<unknown>)({ signal: new AbortController().signal })
    return { stop: observer.subscribe(() => {}), readFresh, read: () => observer.getCurrentResult().data }
  })
  const stops = (['client_debts', 'client_debt_payments'] as const).map((table) =>
    watchTable('test', { table }, (change) => invalidateKeys(queryClient, [['clientDebts']], change)),
  )
  const isFresh = () =>
    vi.waitFor(async () => {
      for (const { read, readFresh } of reads) expect(read()).toEqual(await readFresh())
    }, 30_000) // a busy machine is no fault
  await isFresh()

  const first = await lend('Ali', 500)
  await lend('Ali', 300)
  await isFresh()
  await pay('n:ali', 600)
  await isFresh()
  await client.rpc('delete_client_debt', { _debt_id: first }).throwOnError()
  await isFresh()
  const names = { _branch_id: branch, _client_key: 'n:ali', _name: 'Ali aka', _phone: '', _address: '', _merge: true }
  await client.rpc('update_client_info', names).throwOnError()
  await isFresh()
  for (const stop of [...stops, ...reads.map((read) => read.stop)]) stop()
  queryClient.clear()
})
