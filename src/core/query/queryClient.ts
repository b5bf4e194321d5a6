import { QueryClient } from '@tanstack/react-query'
import { DAY_MS } from '#/core/days'
import { feedsFirst, notingCache } from './feedsFirst'
import { staleTimeForQueryKey } from './queryKeys'

export const queryClient = new QueryClient({
  queryCache: notingCache,
  defaultOptions: {
    queries: {
      behavior: feedsFirst,
      // Web views misreport the network: a read is always tried, so that it ends in data or in an error, never in endless waiting.
      networkMode: 'always',
      retry: 2,
      retryDelay: (failures) => Math.min(1000 * 2 ** failures, 8000),
      gcTime: DAY_MS,
      staleTime: (query) => staleTimeForQueryKey(query.queryKey),
      // A list that was invalidated while no screen showed it is read again by the next screen.
      refetchOnMount: true,
      refetchOnWindowFocus: false,
      refetchOnReconnect: true,
    },
    mutations: {
      networkMode: 'always',
      // A write whose answer got lost may have been stored, and repeating it would store it twice.
      // Only a write that may safely run again asks for `retry: 1`.
      retry: false,
      retryDelay: 1000,
    },
  },
})
