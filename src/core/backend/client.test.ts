import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'
import { readStoredSession } from './storedSession'

const SESSION_KEY = 'sb-127-auth-token'
const application: Application = await startApplication()
const { backend, backendClient, pharmacy } = application
const realFetch = globalThis.fetch

type Answer = (address: string, init?: RequestInit) => Response | undefined | Promise<Response | undefined>
const requests: string[] = []

/** Lets some requests be answered by the test, and all others by the backend. */
function answerWith(answer: Answer) {
  vi.stubGlobal('fetch', async (address: string, init?: RequestInit) => {
    requests.push(new URL(address).pathname)
    return (await answer(address, init)) ?? realFetch(address, init)
  })
}

/** As on a phone whose clock is late: the backend refuses the token that the client takes for a good one. */
function breakToken() {
  const session = readStoredSession()
  localStorage.setItem(SESSION_KEY, JSON.stringify({ ...session, access_token: `${session?.access_token?.slice(0, -4)}AAAA` }))
}

const readBranches = async () => (await backendClient.from('branches').select('nom')).data?.length

beforeEach(async () => {
  answerWith(() => undefined)
  await backendClient.auth.setSession(await backend.accounts.openSession(pharmacy.director.id))
  requests.length = 0
})
afterAll(() => application.close())

test('a token that the backend refuses is renewed once for all who wait, and by the own clock', async () => {
  breakToken()
  const inAnHour = Date.now() / 1000 + 3600
  vi.setSystemTime(Date.now() - 5 * 60_000)
  expect(await Promise.all([readBranches(), readBranches(), readBranches()])).toEqual([2, 2, 2])
  expect(requests.filter((path) => path === '/auth/v1/token')).toHaveLength(1)
  const { expires_at } = JSON.parse(localStorage.getItem(SESSION_KEY) ?? '{}')
  expect(expires_at).toBeLessThan(inAnHour - 290)
  vi.useRealTimers()
})

test('a session that was ended elsewhere ends on the device with the first refusal', async () => {
  breakToken()
  await backend.accounts.endSessions(pharmacy.director.id)
  expect((await backendClient.from('branches').select()).status).toBe(401)
  expect(readStoredSession()).toBeNull()
})

test('a request is never repeated as somebody else', async () => {
  const other = await backend.accounts.openSession(pharmacy.manager.id)
  breakToken()
  answerWith((address) => {
    if (address.includes('/rest/')) localStorage.setItem(SESSION_KEY, JSON.stringify({ ...other, user: { id: pharmacy.manager.id } }))
    return undefined
  })
  expect((await backendClient.from('branches').select()).status).toBe(401)
  expect(requests).toEqual(['/rest/v1/branches'])
  expect(readStoredSession()?.user.id).toBe(pharmacy.manager.id)
})

test('what met another write is sent once more', async () => {
  const clash = Response.json({ code: '40P01', message: 'deadlock detected' }, { status: 500 })
  const answers = [clash, undefined]
  answerWith(() => answers.shift())
  const { data } = await backendClient.from('branches').update({ nom: 'Yunusobod' }).eq('nom', 'Chilonzor').select('nom')
  expect([data, requests.length]).toEqual([[{ nom: 'Yunusobod' }], 2])
})

test('a write that gets no answer is broken off, unless it has a limit of its own', async () => {
  const [limit, own] = [new AbortController(), new AbortController()]
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(limit.signal)
  const signals: (AbortSignal | null | undefined)[] = []
  answerWith((_address, init) => {
    signals.push(init?.signal)
    return Response.json([])
  })
  await backendClient.from('branches').select()
  await backendClient.from('branches').update({ nom: 'Yunusobod' }).eq('nom', 'Chilonzor')
  await backendClient.from('branches').update({ nom: 'Yunusobod' }).eq('nom', 'Chilonzor').abortSignal(own.signal)
  const areBrokenOff = () => signals.map((signal) => signal?.aborted)
  limit.abort()
  expect(areBrokenOff()).toEqual([false, true, false])
  own.abort()
  expect(areBrokenOff()).toEqual([false, true, true])
  // Its author has been told by now that it was not sent.
  await backendClient.from('branches').update({ nom: 'Yunusobod' }).eq('nom', 'Chilonzor').abortSignal(own.signal)
  expect(signals).toHaveLength(3)
  vi.restoreAllMocks()
})

test.each([
  ['is down', new Response('<h1>Bad Gateway</h1>', { status: 502 })],
  ['answers nothing', new Response('')],
])('a proxy that %s counts as no network', async (_, answer) => {
  answerWith(() => answer)
  const { error } = await backendClient.from('branches').select()
  expect(error?.message).toMatch(/network/)
  expect(error?.message).not.toContain('Gateway')
})

test.each([
  ['too many requests', Response.json({ message: 'slow down' }, { status: 429 })],
  ['a changed public key', Response.json({ message: 'Invalid API key' }, { status: 401 })],
  ['the page of a wireless network', new Response('<form>', { status: 403 })],
])('a renewal that meets %s does not end the session', async (_name, refusal) => {
  const expired = { ...JSON.parse(localStorage.getItem(SESSION_KEY) ?? '{}'), expires_at: 1 }
  localStorage.setItem(SESSION_KEY, JSON.stringify(expired))
  let isRefused = false
  answerWith((address) => {
    if (isRefused || !address.includes('/token')) return undefined
    isRefused = true
    return refusal
  })
  expect(await readBranches()).toBe(2)
})

test('after a renewal that has failed for good the next request asks again', async () => {
  localStorage.setItem(SESSION_KEY, JSON.stringify({ ...readStoredSession(), expires_at: 1 }))
  const inAMinute = Date.now() + 60_000
  answerWith((address) => {
    if (!address.includes('/token')) return undefined
    vi.setSystemTime(inAMinute) // the client gives up
    return new Response(null, { status: 503 })
  })
  expect(await readBranches()).toBeUndefined()
  answerWith(() => undefined)
  expect(await readBranches()).toBe(2)
  vi.useRealTimers()
})

/** From now on time passes for the application only as the test says. */
const holdTime = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

test('reads that nobody answers are broken off and fail as without a network; a write may take longer', async () => {
  const waiting = new Set<string>()
  answerWith((address, init) => {
    if (!address.includes('/rest/')) return undefined
    waiting.add(address)
    init?.signal?.addEventListener('abort', () => waiting.delete(address))
    return new Promise<Response>(() => {})
  })
  holdTime()
  const requests = {
    table: backendClient.from('branches').select(),
    count: backendClient.from('branches').select('*', { count: 'exact', head: true }),
    procedure: backendClient.rpc('kamomad_kunlar', {}).order('sana'),
    write: backendClient.rpc('ensure_salary_cycles'),
  }
  const failed: string[] = []
  for (const [name, request] of Object.entries(requests)) {
    void request.then(({ error }) => error?.message.includes('network') && failed.push(name))
  }
  await vi.advanceTimersByTimeAsync(30_000)
  vi.useRealTimers()
  await expect.poll(() => failed.sort()).toEqual(['count', 'procedure', 'table'])
  expect([...waiting]).toEqual([expect.stringContaining('ensure_salary_cycles')])
})

test('a renewal that nobody answers is tried again, and its user stays signed in although the first one had arrived', async () => {
  localStorage.setItem(SESSION_KEY, JSON.stringify({ ...readStoredSession(), expires_at: 1 }))
  let renewals = 0
  answerWith(async (address, init) => {
    if (!address.includes('/token') || ++renewals > 1) return undefined
    await realFetch(address, init)
    return new Promise<Response>(() => {})
  })
  holdTime()
  const read = readBranches()
  await expect.poll(() => renewals).toBe(1)
  await vi.advanceTimersByTimeAsync(21_000)
  vi.useRealTimers()
  expect(await read).toBeUndefined()
  await expect.poll(readBranches).toBe(2)
})

test.each([
  { what: 'comes slowly is whole', parts: ['[{"nom":', '"Chilonzor"', '}]'], end: 'complete', answer: [{ nom: 'Chilonzor' }] },
  { what: 'breaks off in the middle fails as without a network', parts: ['[{"nom":'], end: 'silence', answer: null },
])('a list that $what', async ({ parts, end, answer }) => {
  answerWith(() => {
    const body = new ReadableStream({
      async start(rest) {
        for (const part of parts) {
          await new Promise((resolve) => setTimeout(resolve, 15_000))
          rest.enqueue(new TextEncoder().encode(part))
        }
        if (end === 'complete') rest.close()
      },
    })
    return new Response(body, { headers: { 'content-type': 'application/json' } })
  })
  holdTime()
  const read = backendClient.from('branches').select('nom').then()
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  const { data, error } = await read
  expect([data, error?.message.includes('network') ?? false]).toEqual([answer, answer === null])
})

test('a large photo may take as long as a slow network needs for it, but not for ever', async () => {
  const photo = new ArrayBuffer(1_000_000)
  answerWith((address) => (address.includes('/storage/') ? new Promise<Response>(() => {}) : undefined))
  holdTime()
  let failure: string | undefined
  void backendClient.storage
    .from('avatars')
    .upload('1.jpg', photo)
    .then(({ error }) => (failure = error?.message))
  await vi.advanceTimersByTimeAsync(200_000)
  expect(failure).toBeUndefined()
  await vi.advanceTimersByTimeAsync(100_000)
  vi.useRealTimers()
  await expect.poll(() => failure).toContain('network')
})

test('a page that has slept over its renewal does not end the session that another page has renewed meanwhile', async () => {
  const session = JSON.parse(localStorage.getItem(SESSION_KEY) ?? '{}')
  localStorage.setItem(SESSION_KEY, JSON.stringify({ ...session, expires_at: 1 }))
  let isOld = true
  answerWith(async (address) => {
    if (!isOld || !address.includes('/token')) return undefined
    isOld = false
    const renewed = await backend.accounts.openSession(pharmacy.director.id)
    localStorage.setItem(SESSION_KEY, JSON.stringify({ ...session, ...renewed, expires_at: 2 }))
    return Response.json({ error_code: 'refresh_token_not_found' }, { status: 400 })
  })
  await expect.poll(readBranches).toBe(2)
})
