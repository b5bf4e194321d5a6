import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { putRows, type RenewRows } from './changedRows'
import { tellRows } from './tableKeys'

type Row = { id: string; amount: number }

/** A list of a table that answers slowly, with what was stored when it was asked. */
function openList() {
  const client = new QueryClient({ defaultOptions: { queries: { retry: false } } })
  const stored = new Map([['a', 1]])
  let pauseMs = 20
  const answer = async (wanted: (id: string) => boolean): Promise<Row[]> => {
    const rows = [...stored].flatMap(([id, amount]) => (wanted(id) ? [{ id, amount }] : []))
    await new Promise((resolve) => setTimeout(resolve, pauseMs))
    return rows
  }
  const readAll = vi.fn(() => answer(() => true))
  const readRows = vi.fn<RenewRows<Row[]>>(async (list, { ids }) => putRows(list, ids, await answer((id) => ids.includes(id))))
  const observer = new QueryObserver(client, { queryKey: ['supplierTx'], queryFn: readAll, meta: { renewRows: readRows } })
  observer.subscribe(() => {})
  /** Of this change no feed tells. */
  function store(id: string, amount: number | undefined, answersIn = 20) {
    pauseMs = answersIn
    if (amount === undefined) stored.delete(id)
    else stored.set(id, amount)
  }
  function change(...row: Parameters<typeof store>) {
    store(...row)
    tellRows(client, 'supplier_transactions', [row[0]])
  }
  const amounts = () => Object.fromEntries((observer.getCurrentResult().data ?? []).map(({ id, amount }) => [id, amount]))
  const shows = (expected: Record<string, number>) => expect.poll(() => [client.isFetching(), amounts()]).toEqual([0, expected])
  return { client, readAll, readRows, store, change, shows }
}

test('rows come, change and go, and the list is read once', async () => {
  const { readAll, change, shows } = openList()
  await shows({ a: 1 })
  change('b', 2)
  change('a', 5)
  await shows({ a: 5, b: 2 })
  change('a', undefined)
  await shows({ b: 2 })
  expect(readAll).toHaveBeenCalledTimes(1)
})

test('what changes during the first read is in the list after it', async () => {
  const { readAll, change, shows } = openList()
  change('a', 7)
  change('b', 2)
  await shows({ a: 7, b: 2 })
  expect(readAll).toHaveBeenCalledTimes(1)
})

test('an early answer that is late does not undo a later one', async () => {
  const { change, shows } = openList()
  await shows({ a: 1 })
  change('a', 2, 150)
  await new Promise((resolve) => setTimeout(resolve, 20))
  change('a', 3, 0)
  await new Promise((resolve) => setTimeout(resolve, 250))
  await shows({ a: 3 })
})

test('a list that is being renewed does not undo a whole read that came meanwhile', async () => {
  const { client, readRows, store, change, shows } = openList()
  await shows({ a: 1 })
  change('b', 2, 100)
  store('c', 3, 0)
  await client.refetchQueries()
  await readRows.mock.results[0]?.value
  await new Promise((resolve) => setTimeout(resolve))
  await shows({ a: 1, b: 2, c: 3 })
})

test('a failed read of rows, and more than a hundred of them, lead to a whole one', async () => {
  const { client, readAll, readRows, change, shows } = openList()
  await shows({ a: 1 })
  readRows.mockRejectedValueOnce(new Error('no network'))
  change('b', 2)
  await shows({ a: 1, b: 2 })
  expect(readAll).toHaveBeenCalledTimes(2)
  tellRows(
    client,
    'supplier_transactions',
    Array.from({ length: 101 }, (_, place) => `${place}`),
  )
  await expect.poll(() => readAll).toHaveBeenCalledTimes(3)
})

test('what somebody else has read meanwhile stays his: no late row brings the old list back', async () => {
  const { client, change, shows } = openList()
  await shows({ a: 1 })
  change('b', 2, 50)
  client.clear()
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(client.getQueryData(['supplierTx'])).toBeUndefined()
})
