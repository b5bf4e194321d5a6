import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { expect, test, vi } from 'vitest'
import { queryClient } from './queryClient'
import { staleTimeForQueryKey } from './queryKeys'
import { refetchOnReturn } from './queryLayer'
import { invalidateKeys, queryKeysForTable } from './tableKeys'

test.each([
  [['branches', 'cards'], 30 * 60_000],
  [['dashboard', 'muammolar', 'u1', 'summary', 'all'], 45_000],
  [['attendance', {}], 60_000],
  [[7], 60_000],
  [[], 60_000],
])('%j stays fresh for %i ms', (key, ms) => {
  expect(staleTimeForQueryKey(key)).toBe(ms)
})

test.each([
  { table: 'sales', stale: ['sales', 'dashboard'] },
  { table: 'branches', stale: ['branches'] },
  { table: 'cash_ledger', stale: [] },
])('a change of $table makes $stale stale, but not the problems centre', ({ table, stale }) => {
  const client = new QueryClient()
  const keys = [['sales', { scope: 'mine' }], ['dashboard', 'period', {}], ['branches'], ['dashboard', 'muammolar', 'u1']]
  for (const key of keys) client.setQueryData(key, [])
  invalidateKeys(
    client,
    queryKeysForTable(table).map((head) => [head]),
  )
  const invalidated = keys.filter((key) => client.getQueryState(key)?.isInvalidated)
  expect(invalidated.map(([head]) => head)).toEqual(stale)
  expect(client.getQueryState(['dashboard', 'muammolar', 'u1'])?.isInvalidated).toBe(false)
})

test.each(['nothing', 'an answer of the last run'])(
  'a change during a read breaks nothing off, and is read after it, once for all its tables: %s was known',
  async (known) => {
    const client = new QueryClient()
    if (known !== 'nothing') client.setQueryData(['dashboard', 'period'], known)
    let stored = 'before'
    const read = vi.fn(async () => {
      const answer = stored
      await new Promise((resolve) => setTimeout(resolve, 150))
      return answer
    })
    const shown = new Set<string | undefined>()
    const close = new QueryObserver(client, { queryKey: ['dashboard', 'period'], queryFn: read }).subscribe(({ data }) => shown.add(data))
    await expect.poll(() => read).toHaveBeenCalled()
    stored = 'after'
    for (const table of ['sales', 'expenses', 'attendance'])
      invalidateKeys(
        client,
        queryKeysForTable(table).map((head) => [head]),
      )
    await expect.poll(() => client.getQueryData(['dashboard', 'period'])).toBe('after')
    expect(read).toHaveBeenCalledTimes(2)
    expect(shown).toContain('before')
    close()
  },
)

test('a reference list is read again by the next screen only when it changed meanwhile', async () => {
  const read = vi.fn(async () => ['Chilonzor', 'Sergeli'])
  const openScreen = () => new QueryObserver(queryClient, { queryKey: ['branches'], queryFn: read }).subscribe(() => {})()
  queryClient.setQueryData(['branches'], ['Chilonzor'])
  openScreen()
  expect(read).not.toHaveBeenCalled()
  await queryClient.invalidateQueries({ queryKey: ['branches'] })
  openScreen()
  await expect.poll(() => queryClient.getQueryData(['branches'])).toEqual(['Chilonzor', 'Sergeli'])
})

test('reads the screen again when the user or the network comes back, at most once in 15 s', async () => {
  const client = new QueryClient()
  const read = vi.fn(async () => 1)
  client.setQueryData(['sales'], 0)
  const close = new QueryObserver(client, { queryKey: ['sales'], queryFn: read, staleTime: 60_000 }).subscribe(() => {})
  let now = 1_000_000
  const onLifecycle = refetchOnReturn(client, () => now)
  const events = [
    { event: 'resume', after: 0, reads: 1 },
    { event: 'online', after: 10_000, reads: 1 },
    { event: 'pause', after: 10_000, reads: 1 },
    { event: 'online', after: 1000, reads: 2 },
  ] as const
  for (const { event, after, reads } of events) {
    now += after
    onLifecycle(event)
    await expect.poll(() => client.isFetching()).toBe(0)
    expect(read).toHaveBeenCalledTimes(reads)
  }
  close()
})
