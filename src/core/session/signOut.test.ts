import { expect, test, vi } from 'vitest'
import { backendClient } from '#/core/backend/client'
import { enqueueOutboxRecord } from '#/core/offline/outbox'
import { registerOutboxHandler, runOutboxSync } from '#/core/offline/syncEngine'
import { askBeforeLosingRecords, signOut } from './signOut'

test('a record that is being sent at this moment is not called unsent', async () => {
  const session = { user: { id: 'ali' } }
  localStorage.setItem('sb-localhost-auth-token', JSON.stringify(session))
  vi.spyOn(backendClient.auth, 'getSession').mockResolvedValue({ data: { session }, error: null } as never)
  vi.stubGlobal('fetch', async () => new Response(null, { status: 204 }))
  let store = () => {}
  const send = vi.fn(() => new Promise<void>((stored) => (store = stored)))
  registerOutboxHandler('CREATE_EXPENSE', send)
  await enqueueOutboxRecord('CREATE_EXPENSE', {
    mode: 'insert',
    table: 'expenses',
    row: { branch_id: 'b1', miqdor: 5000, sana: '2026-09-10' },
  })

  askBeforeLosingRecords(async (unsent) => {
    setTimeout(store, 100)
    return (await unsent) === 0
  })
  void runOutboxSync()
  await vi.waitFor(() => expect(send).toHaveBeenCalled())
  expect(await signOut({ close: () => {}, forget: () => {} })).toMatchObject({ signedOut: true })
})
