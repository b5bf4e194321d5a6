import { beforeEach, expect, test, vi } from 'vitest'
import { rememberHalfDone } from './rememberHalfDone'
import { newProfile } from './session/profile'

vi.mock('./session/profile', async (load) => ({ ...(await load<object>()), fetchProfile: async () => newProfile }))

const signIn = (id: string) => localStorage.setItem('sb-local-auth-token', JSON.stringify({ user: { id } }))

beforeEach(() => {
  localStorage.clear()
  signIn('vali')
})

test('what was left half done is settled in the next run, once, and for its own author', async () => {
  const before = rememberHalfDone<string>('pay', vi.fn())
  await before.begin('broken', 'first')
  await before.begin('broken', 'tried again')
  await before.begin('whole', '')
  before.end('whole')

  const settle = vi.fn(async () => {})
  const next = rememberHalfDone<string>('pay', settle)
  signIn('olim')
  await next.settleAll()
  expect(settle).not.toHaveBeenCalled()

  signIn('vali')
  settle.mockRejectedValueOnce(new Error('no network'))
  await next.settleAll()
  await Promise.all([next.settleAll(), next.settleAll()])
  await next.settleAll()
  expect(settle.mock.calls).toEqual([
    ['broken', 'first'],
    ['broken', 'first'],
  ])
})

test('an entry is never written and settled at the same time', async () => {
  const steps: string[] = []
  const memory = rememberHalfDone<true>('pay', async () => {
    steps.push('settling')
    await new Promise((resolve) => setTimeout(resolve))
    steps.push('settled')
  })
  await memory.begin('a', true)
  await memory.settleAll()
  memory.letGo('a')
  const settling = memory.settleAll()
  await memory.begin('a', true)
  steps.push('writing')
  await Promise.all([settling, memory.settleAll()])
  expect(steps).toEqual(['settling', 'settled', 'writing'])
})

/** What the browser gives pages that are open side by side. */
function stubLocks() {
  const held = new Set<string>()
  const request = async (name: string, _options: object, work: (lock: object | null) => Promise<unknown>) => {
    if (held.has(name)) return work(null)
    held.add(name)
    return work({}).finally(() => held.delete(name))
  }
  vi.stubGlobal('navigator', { onLine: true, locks: { request } })
}

test('two open pages: what one has in hand or has left is not settled by the other, and what a closed one has left only once', async () => {
  stubLocks()
  const [settleHere, settleThere] = [vi.fn(async () => {}), vi.fn(async () => {})]
  const [here, there] = [rememberHalfDone<true>('pay', settleHere), rememberHalfDone<true>('pay', settleThere)]
  await here.begin('a', true)
  await there.settleAll()
  here.letGo('a')
  await there.settleAll()
  expect(settleThere).not.toHaveBeenCalled()
  await here.settleAll()
  expect(settleHere).toHaveBeenCalledTimes(1)

  localStorage.setItem('pay:vali:b', 'true')
  await Promise.all([here.settleAll(), there.settleAll()])
  await Promise.all([here.settleAll(), there.settleAll()])
  expect(settleHere.mock.calls.length + settleThere.mock.calls.length).toBe(2)
  vi.unstubAllGlobals()
})

test('an entry outlives another user who signs in while it is settled, and ends for its author when it ends under him', async () => {
  const settle = vi.fn(async () => signIn('olim'))
  const memory = rememberHalfDone<true>('pay', settle)
  await memory.begin('a', true)
  await memory.begin('b', true)
  memory.letGo('a')
  await memory.settleAll()
  memory.end('b')
  await memory.settleAll()
  expect(Object.keys(localStorage).filter((key) => key.startsWith('pay'))).toEqual(['pay:vali:a'])
})

test('who does not find the records of somebody else gives nothing up for him', async () => {
  const settle = vi.fn(async () => {})
  const memory = rememberHalfDone<true>('pay', settle)
  await memory.begin('a', true)
  signIn('olim')
  memory.giveUp('a')
  signIn('vali')
  await memory.settleAll()
  expect(settle).toHaveBeenCalledExactlyOnceWith('a', true)
})

test('a full device still settles what this run has left', async () => {
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  const settle = vi.fn(async () => {})
  const memory = rememberHalfDone<true>('pay', settle)
  await memory.begin('a', true)
  memory.letGo('a')
  await memory.settleAll()
  await memory.settleAll()
  full.mockRestore()
  expect(settle).toHaveBeenCalledTimes(1)
})
