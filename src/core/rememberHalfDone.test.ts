import { beforeEach, expect, test, vi } from 'vitest'
import { rememberHalfDone } from './rememberHalfDone'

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
