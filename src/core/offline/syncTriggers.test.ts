import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { backendClient } from '#/core/backend/client'
import { registerAttendanceQueue } from './attendanceQueue'
import { isOnline, probeBackendHealth, setOnline, startOnlineTracking } from './online'
import { clearOutbox, enqueueOutboxRecord, listOutboxRecords, type OutboxPayload, patchOutboxRecord } from './outbox'
import { registerOutboxHandler } from './syncEngine'
import { getSyncStatus } from './syncStatus'
import { startSyncTriggers, syncNow } from './syncTriggers'

const expense: OutboxPayload = { mode: 'insert', table: 'expenses', row: { branch_id: 'b1', miqdor: 5000, sana: '2026-09-10' } }
const unreachable = () => Promise.reject(new TypeError('Failed to fetch'))
const silent = (_url: string, { signal }: RequestInit) =>
  new Promise<Response>((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason)))
const overloaded = async () => new Response('', { status: 503 })

beforeEach(async () => {
  await clearOutbox()
  vi.spyOn(backendClient.auth, 'getSession').mockResolvedValue({ data: { session: { user: { id: 'ali' } } }, error: null } as never)
  vi.stubGlobal('localStorage', { 'sb-x-auth-token': '', getItem: () => '{"user":{"id":"ali"}}' })
  registerOutboxHandler('CREATE_EXPENSE', async () => {})
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test.each([
  ['any answer means online', overloaded, true],
  ['no way to the backend means offline', unreachable, false],
  ['no answer within the limit means offline', silent, false],
])('%s', async (_name, fetch, online) => {
  vi.stubGlobal('fetch', fetch)
  expect([await probeBackendHealth(20), isOnline()]).toEqual([online, online])
})

test('the user need not wait after a failure, and what was refused stays refused', async () => {
  vi.stubGlobal('fetch', overloaded)
  const [failed, refused] = [await enqueueOutboxRecord('CREATE_EXPENSE', expense), await enqueueOutboxRecord('CREATE_EXPENSE', expense)]
  await patchOutboxRecord(failed.id, { status: 'failed', next_attempt_at: Date.now() + 60_000 })
  await patchOutboxRecord(refused.id, { status: 'conflict' })
  expect(await syncNow()).toEqual({ sent: 1, failed: 0, conflicts: 0, remaining: 0 })
  expect((await listOutboxRecords()).map(({ id }) => id)).toEqual([refused.id])
})

test('a network that came back during the start, before anybody listened, is noticed', async () => {
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', overloaded)
  setOnline(false)
  startOnlineTracking()
  await expect.poll(isOnline).toBe(true)
})

test('a start without a network counts the attendance that waits, and finds the backend without a notice from the phone', async () => {
  const queue = { countWaitingSessions: async () => 1, drainAttendanceQueue: async () => ({ succeeded: 0, failed: 0, remaining: 1 }) }
  registerAttendanceQueue({ ...queue, countPendingAttendanceEvents: async () => 1 })
  vi.useFakeTimers({ toFake: ['setInterval'] })
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('fetch', unreachable)
  await probeBackendHealth()
  await startSyncTriggers()
  expect(getSyncStatus()).toMatchObject({ state: 'offline', pending: 1 })
  registerAttendanceQueue({ ...queue, countPendingAttendanceEvents: async () => 0 })

  await enqueueOutboxRecord('CREATE_EXPENSE', expense)
  expect(await syncNow()).toMatchObject({ sent: 0, remaining: 2 })

  vi.stubGlobal('fetch', overloaded)
  vi.advanceTimersByTime(60_000)
  await expect.poll(listOutboxRecords).toEqual([])
})
