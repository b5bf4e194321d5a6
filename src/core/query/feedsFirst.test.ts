import { QueryClient } from '@tanstack/react-query'
import { expect, test } from 'vitest'
import { feedsFirst, isAskedAfter, missedUntil, notingCache, startFeed } from './feedsFirst'

test('of what was read at the start only what has changed since is read again when the page’s own feeds stand', async () => {
  startFeed.stands()
  const client = new QueryClient({ queryCache: notingCache, defaultOptions: { queries: { behavior: feedsFirst } } })
  await client.fetchQuery({ queryKey: ['sales'], queryFn: () => 1 })
  startFeed.tells('sales')
  const [read] = notingCache.getAll()
  expect(['sales', 'expenses'].map((table) => read && isAskedAfter(read, missedUntil(table)))).toEqual([false, true])
})
