/*
 * Checks that a payload with an unlisted table, an unlisted procedure or an unhandled mode is
 * rejected before a request goes out.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { executeOutboxOperation } from './executor'
import type { OutboxRecord } from './outbox'

afterEach(() => void vi.unstubAllGlobals())

test.each([
  [{ mode: 'insert', table: 'notifications', row: { user_id: 'u1', title: 'Salom' } }, 'Jadval ruxsat etilmagan: notifications'],
  [{ mode: 'rpc', fn: 'admin_update_user', args: {} }, 'RPC ruxsat etilmagan: admin_update_user'],
  [{ mode: 'attendance' }, 'Noto‘g‘ri offline operatsiya formati'],
] as const)('a record can write only what the device may replay: %o', async (payload, message) => {
  const send = vi.fn()
  vi.stubGlobal('fetch', send)
  await expect(executeOutboxOperation(payload, { id: 'x' } as OutboxRecord)).rejects.toThrow(message)
  // The message alone would also fit a refusal that came after the request.
  expect(send).not.toHaveBeenCalled()
})
