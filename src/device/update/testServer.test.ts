import { beforeEach, expect, test, vi } from 'vitest'
import { isTestServerEnabled } from '#/core/backend/remoteConfig'
import { runInStore } from '#/core/localDatabase'
import { enqueueOutboxRecord, listOutboxRecords, setOutboxStatus } from '#/core/offline/outbox'
import { chooseTestServer } from './testServer'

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

beforeEach(() => {
  localStorage.setItem('qx_remote_config', JSON.stringify({ test_anon_key: 't'.repeat(30) }))
})

test('no record goes to the wrong server', async () => {
  const waiting = await enter('a colleague')
  await chooseTestServer(true)
  expect([isTestServerEnabled(), switchBackend.mock.calls.length]).toEqual([false, 0])

  // Refused before: its author has not read it yet.
  await setOutboxStatus(waiting, 'conflict')
  await chooseTestServer(true)
  expect([isTestServerEnabled(), switchBackend.mock.calls.length]).toEqual([true, 1])

  await enter('a colleague')
  await setOutboxStatus(await enter('a colleague'), 'conflict')
  const event = { client_event_id: 'e', synced: 'pending' }
  await runInStore('attendance_queue', 'readwrite', async (store) => void (await store.put(event)))
  await chooseTestServer(false)
  expect(await listIds()).toEqual([waiting])
  expect(await runInStore('attendance_queue', 'readonly', (store) => store.count())).toBe(0)
  expect([isTestServerEnabled(), switchBackend.mock.calls.length]).toEqual([false, 2])
})
