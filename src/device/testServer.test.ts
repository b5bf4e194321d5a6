import { beforeEach, expect, test, vi } from 'vitest'
import { isTestServerEnabled } from '#/core/backend/remoteConfig'
import { runInStore } from '#/core/localDatabase'
import { enqueueOutboxRecord, listOutboxRecords, setOutboxStatus } from '#/core/offline/outbox'

const switchBackend = vi.hoisted(() => {
  vi.stubEnv('VITE_BACKEND_URL', 'https://main.example')
  vi.stubEnv('VITE_TEST_BACKEND_URL', 'https://trial.example')
  return vi.fn()
})
vi.mock('#/core/session/switchBackend', () => ({ switchBackend }))
vi.mock('#/core/offline/syncTriggers', () => ({ sendAllNow: async () => 0 }))

const enter = async (userId: string) =>
  (await enqueueOutboxRecord('CREATE_EXPENSE', { mode: 'rpc', fn: 'none', args: {} }, { userId, branchId: null })).id
const listIds = async () => (await listOutboxRecords()).map(({ id }) => id)

/** The choice takes effect with the next start. */
async function choose(on: boolean) {
  vi.resetModules()
  await (await import('./testServer')).chooseTestServer(on)
}

beforeEach(() => {
  localStorage.clear()
  switchBackend.mockClear()
  localStorage.setItem('qx_remote_config', JSON.stringify({ test_anon_key: 't'.repeat(30) }))
})

test('no record goes to the wrong server', async () => {
  const waiting = await enter('a colleague')
  await choose(true)
  expect([isTestServerEnabled(), switchBackend.mock.calls.length]).toEqual([false, 0])

  // Refused before: its author has not read it yet.
  await setOutboxStatus(waiting, 'conflict')
  await choose(true)
  expect([isTestServerEnabled(), switchBackend.mock.calls.length]).toEqual([true, 1])

  await enter('a colleague')
  await setOutboxStatus(await enter('a colleague'), 'conflict')
  const event = { client_event_id: 'e', synced: 'pending' }
  await runInStore('attendance_queue', 'readwrite', async (store) => void (await store.put(event)))
  await choose(false)
  expect(await listIds()).toEqual([waiting])
  expect(await runInStore('attendance_queue', 'readonly', (store) => store.count())).toBe(0)
  expect([isTestServerEnabled(), switchBackend.mock.calls.length]).toEqual([false, 2])
})

test('records of a run that never reached the test server are real', async () => {
  await choose(true)
  localStorage.setItem('qx_remote_config', '{}')
  const real = await enter('a colleague')
  await choose(false)
  expect(await listIds()).toContain(real)
  expect(isTestServerEnabled()).toBe(false)
})
