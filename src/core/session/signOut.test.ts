import { expect, test, vi } from 'vitest'
import { backendClient } from '#/core/backend/client'
import { registerAttendanceQueue } from '#/core/offline/attendanceQueue'
import { enqueueOutboxRecord, listOutboxRecords, type OutboxPayload } from '#/core/offline/outbox'
import { registerOutboxHandler, runOutboxSync } from '#/core/offline/syncEngine'
import { finishSignOut } from './finishSignOut'
import { askBeforeLosingRecords, isNothing, type Unfinished } from './lossQuestion'
import { onSignOut, signOut } from './signOut'

const expense: OutboxPayload = { mode: 'insert', table: 'expenses', row: { branch_id: 'b1', miqdor: 5000, sana: '2026-09-10' } }

test('a record that is being sent at this moment is not called unsent', async () => {
  const session = { user: { id: 'ali' } }
  localStorage.setItem('sb-localhost-auth-token', JSON.stringify(session))
  vi.spyOn(backendClient.auth, 'getSession').mockResolvedValue({ data: { session }, error: null } as never)
  vi.stubGlobal('fetch', async () => new Response(null, { status: 204 }))
  let store = () => {}
  const send = vi.fn(() => new Promise<void>((stored) => (store = stored)))
  registerOutboxHandler('CREATE_EXPENSE', send)
  await enqueueOutboxRecord('CREATE_EXPENSE', expense)

  askBeforeLosingRecords(async (left) => {
    setTimeout(store, 100)
    return isNothing(await left)
  })
  void runOutboxSync()
  await expect.poll(() => send).toHaveBeenCalled()
  expect(await signOut({ close: () => {}, forget: () => {} })).toMatchObject({ signedOut: true })
})

test('who signs out hears that his arrival has not been sent', async () => {
  localStorage.setItem('sb-localhost-auth-token', JSON.stringify({ user: { id: 'ali' } }))
  const none = { succeeded: 0, failed: 0, remaining: 1 }
  registerAttendanceQueue({
    countPendingAttendanceEvents: async () => 3,
    countWaitingSessions: async () => 1,
    drainAttendanceQueue: async () => none,
  })
  const ask = vi.fn(async (left: Promise<Unfinished>) => isNothing(await left))
  askBeforeLosingRecords(ask)
  expect(await signOut({ close: () => {}, forget: () => {} })).toEqual({ signedOut: false })
  expect(await ask.mock.lastCall?.[0]).toEqual({ unsent: 0, attendance: 1, halfDone: 0 })
  registerAttendanceQueue({
    countPendingAttendanceEvents: async () => 0,
    countWaitingSessions: async () => 0,
    drainAttendanceQueue: async () => none,
  })
})

test('a sign-out deletes no record that another page has kept since the user was asked', async () => {
  localStorage.setItem('sb-localhost-auth-token', JSON.stringify({ user: { id: 'ali' } }))
  askBeforeLosingRecords(async () => true)
  await enqueueOutboxRecord('CREATE_EXPENSE', expense, { id: 'agreed', userId: 'ali' })
  const stop = onSignOut(async () => {
    await new Promise((resolve) => setTimeout(resolve, 100))
    await enqueueOutboxRecord('CREATE_EXPENSE', expense, { id: 'entered since', userId: 'ali' })
  })
  await signOut({ close: () => {}, forget: () => {} })
  stop()
  await finishSignOut()
  expect((await listOutboxRecords()).map(({ id }) => id)).toEqual(['entered since'])
})
