import { QueryClient } from '@tanstack/react-query'
import { beforeEach, expect, test, vi } from 'vitest'

const DAY_MS = 24 * 60 * 60_000
const branches = [{ id: 'b1', nom: 'Chilonzor' }]

function signIn(id: string, branch_id = 'b1', employee_status = 'active') {
  localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id } }))
  localStorage.setItem('qx:profile:v1', JSON.stringify({ user_id: id, role: 'xodim', branch_id, employee_status }))
}

/** A start of the application: fresh modules and an empty cache above the same device. */
async function start() {
  vi.resetModules()
  const cache = await import('./persistence')
  const { queryClient: client } = await import('./queryClient')
  const { emitLifecycle } = await import('#/core/lifecycle/lifecycle')
  const snapshots = await import('#/core/offline/snapshots')
  await cache.startQueryCachePersistence(client)
  return { ...cache, ...snapshots, client, toBackground: () => emitLifecycle('pause') }
}

beforeEach(async () => {
  localStorage.clear()
  await (await start()).deleteSnapshot('rq-cache')
  signIn('ali')
})

test('keeps reference data for the next start, also when it could not be renewed, and nothing else', async () => {
  const first = await start()
  first.client.setQueryData(['branches'], branches)
  first.client.setQueryData(['sales', {}], [{ naxt: 100 }])
  const offline = () => Promise.reject(new Error('network'))
  await first.client.fetchQuery({ queryKey: ['branches'], queryFn: offline, retry: false, staleTime: 0 }).catch(() => {})
  first.toBackground()

  const second = await start()
  expect(second.client.getQueryData(['branches'])).toEqual(branches)
  expect(second.client.getQueryState(['branches'])).toMatchObject({ status: 'success', error: null })
  expect(second.client.getQueryData(['sales', {}])).toBeUndefined()
})

test('keeps the answers that ask for it for a week, unless they are too long, and reads them anew at the next start', async () => {
  const read = (day: string) => ({ queryKey: ['dashboard', day], queryFn: async () => day, meta: { isKept: true } })
  const { client, toBackground } = await start()
  await client.prefetchQuery(read('today'))
  await client.prefetchQuery(read('last week'))
  await client.prefetchQuery({ ...read('long'), queryFn: async () => Array(5001).fill('a debt') })
  client.setQueryData(['dashboard', 'last week'], 'old', { updatedAt: Date.now() - 8 * DAY_MS })
  toBackground()

  const second = await start() // nobody asks for them in this run
  second.toBackground()
  const { client: third } = await start()
  expect(third.getQueryState(['dashboard', 'today'])).toMatchObject({ data: 'today', isInvalidated: true })
  expect(third.getQueryData(['dashboard', 'last week'])).toBeUndefined()
  expect(third.getQueryData(['dashboard', 'long'])).toBeUndefined()
})

test('the next release reads everything anew, and lends the forms its old lists only while it cannot', async () => {
  const { client, toBackground, getSnapshot, putSnapshot } = await start()
  client.setQueryData(['branches'], branches)
  client.setQueryData(['branches', 'cards'], branches)
  toBackground()
  async function update() {
    const saved = await vi.waitUntil(() => getSnapshot<object>('rq-cache'), 30_000)
    await putSnapshot('rq-cache', { ...saved.value, build: 'an older release' })
  }
  await update()

  const offline = () => Promise.reject(new Error('network'))
  const form = { queryKey: ['branches'], queryFn: offline, retry: 1, retryDelay: 0, meta: { newRow: { nom: '', opens: '09:00' } } }
  const page = { ...form, queryKey: ['branches', 'cards'], meta: {} }
  for (const run of ['first', 'second', 'first of the release after it']) {
    if (run.endsWith('after it')) await update()
    const next = await start()
    expect(next.client.getQueryData(form.queryKey), run).toBeUndefined()
    for (const read of [form, page]) await next.client.prefetchQuery(read)
    expect(next.client.getQueryData(form.queryKey), run).toEqual([{ id: 'b1', nom: 'Chilonzor', opens: '09:00' }])
    expect(next.client.getQueryData(page.queryKey), run).toBeUndefined()
    next.toBackground()
  }
})

test('the next start knows what a write has made old, even if it comes at once', async () => {
  const { client, toBackground } = await start()
  client.setQueryData(['branches'], branches)
  toBackground()
  await client.invalidateQueries({ queryKey: ['branches'] })
  await expect.poll(async () => (await start()).client.getQueryState(['branches'])).toMatchObject({ isInvalidated: true })
})

test.each([
  ['another account', { owner: 'vali xodim b1' }],
  ['another role', { owner: 'ali menejer b1' }],
  ['no account', { owner: undefined }],
  ['8 days ago', { timestamp: Date.now() - 8 * DAY_MS }],
  ['an older form', { buster: 'v2' }],
])('deletes what was saved by %s', async (_, change) => {
  const writer = new QueryClient()
  writer.setQueryData(['branches'], branches)
  const { dehydrate } = await import('@tanstack/react-query')
  const saved = { buster: 'v3', timestamp: Date.now(), owner: 'ali xodim b1', clientState: dehydrate(writer), ...change }
  const { putSnapshot } = await import('#/core/offline/snapshots')
  await putSnapshot('rq-cache', saved)

  const { client, getSnapshot } = await start()
  expect(client.getQueryData(['branches'])).toBeUndefined()
  expect(await getSnapshot('rq-cache')).toBeNull()
})

test.each([
  ['another account', 'vali', 'b1'],
  ['who was moved to another branch', 'ali', 'b2'],
])('%s finds nothing of before, neither on screen nor after a restart', async (_, id, branch) => {
  const { client, toBackground, startQueryCachePersistence } = await start()
  client.setQueryData(['branches'], branches)
  client.setQueryData(['doctors', 'all'], [{ id: 'd1' }])
  const shown = vi.fn()
  const { QueryObserver } = await import('@tanstack/react-query')
  const read = vi.fn(async () => [{ id: 'b2', nom: 'Sergeli' }])
  const unsubscribe = new QueryObserver(client, { queryKey: ['branches'], queryFn: read }).subscribe(({ data }) => shown(data))
  toBackground()

  signIn(id, branch)
  await startQueryCachePersistence(client)
  await expect.poll(() => shown).toHaveBeenLastCalledWith([{ id: 'b2', nom: 'Sergeli' }])
  expect(shown.mock.calls[0]).toEqual([undefined])
  expect(client.getQueryData(['doctors', 'all'])).toBeUndefined()
  unsubscribe()
  toBackground()

  expect((await start()).client.getQueryData(['branches'])).toEqual([{ id: 'b2', nom: 'Sergeli' }])
})

test('a list that began with rows of another one does not show them to the next account', async () => {
  const { client, startQueryCachePersistence } = await start()
  const { QueryObserver } = await import('@tanstack/react-query')
  const fails = () => Promise.reject(new Error('network'))
  client.setQueryData(['supplierTx'], [{ miqdor: 100 }])
  const initialData = () => client.getQueryData(['supplierTx'])
  const options = { queryKey: ['supplierTx', 's1'], queryFn: fails, retry: false, initialData, staleTime: DAY_MS }
  const unsubscribe = new QueryObserver(client, options).subscribe(() => {})
  signIn('vali')
  await startQueryCachePersistence(client)
  await expect.poll(() => client.getQueryState(options.queryKey)).toMatchObject({ status: 'error', data: undefined })
  unsubscribe()
})

test('saves nothing after a sign-out, and again after the next sign-in of the same account', async () => {
  const { client, toBackground, clearQueryCache, startQueryCachePersistence, getSnapshot } = await start()
  client.setQueryData(['branches'], branches)
  await clearQueryCache()
  client.setQueryData(['branches'], branches)
  toBackground()
  expect(await getSnapshot('rq-cache')).toBeNull()

  await startQueryCachePersistence(client)
  client.setQueryData(['branches'], branches)
  toBackground()
  expect(await getSnapshot('rq-cache')).not.toBeNull()
})

test('what was answered while nobody was signed in does not outlive the next sign-in', async () => {
  const { client, toBackground, startQueryCachePersistence } = await start()
  client.setQueryData(['branches'], branches)
  toBackground()
  localStorage.clear()
  await startQueryCachePersistence(client)
  client.setQueryData(['branches'], [])

  signIn('ali')
  await startQueryCachePersistence(client)
  expect(client.getQueryData(['branches'])).toEqual(branches)
})

test('the empty lists that somebody was told while he was frozen do not outlive that', async () => {
  signIn('ali', 'b1', 'frozen')
  const { client, startQueryCachePersistence } = await start()
  client.setQueryData(['branches'], [])
  signIn('ali')
  await startQueryCachePersistence(client)
  expect(client.getQueryData(['branches'])).toBeUndefined()
})
