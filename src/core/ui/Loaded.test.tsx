import { QueryClient, QueryObserver, type QueryObserverOptions, type UseQueryResult } from '@tanstack/react-query'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { Loaded } from './Loaded'

const refuse = () => Promise.reject(new Error('500'))

test.each<{ name: string; known?: string[]; options: Partial<QueryObserverOptions<string[]>>; shown: string }>([
  { name: 'its answer', options: { queryFn: async () => ['Aziza'] }, shown: 'Aziza' },
  { name: 'that there is none', options: { queryFn: async () => [] }, shown: 'nobody' },
  { name: 'the wait', options: { queryFn: () => new Promise(() => {}) }, shown: 'Yuklanmoqda…' },
  { name: 'a failure', options: { queryFn: refuse }, shown: 'Ma&#x27;lumot yuklanmadiQayta urinish' },
  { name: 'what was read before a failure', known: ['Vali'], options: { queryFn: refuse }, shown: 'Vali' },
  { name: 'nothing when it is switched off', known: ['Vali'], options: { queryFn: refuse, enabled: false }, shown: '' },
])('a query shows $name', async ({ known, options, shown }) => {
  const client = new QueryClient()
  if (known) client.setQueryData(['staff'], known)
  const observer = new QueryObserver(client, { queryKey: ['staff'], retry: false, ...options })
  const stop = observer.subscribe(() => {})
  await new Promise((resolve) => setTimeout(resolve))
  const query = observer.getCurrentResult() as UseQueryResult<string[]>
  stop()
  const screen = renderToStaticMarkup(<Loaded query={query}>{(names) => names.join() || 'nobody'}</Loaded>)
  expect(screen.replace(/<[^>]*>/g, '')).toBe(shown)
})
