import { FunctionsFetchError, FunctionsHttpError } from '@supabase/supabase-js'
import { expect, test, vi } from 'vitest'
import { callFunction } from './callFunction'

const invoke = vi.hoisted(() => vi.fn())
vi.mock('./client', () => ({ backendClient: { functions: { invoke } } }))

const refused = (body: unknown) => ({ data: null, error: new FunctionsHttpError(Response.json(body, { status: 400 })) })
const unreachable = { data: null, error: new FunctionsFetchError(new TypeError('Failed to fetch')) }

test.each([
  [{ data: { sent: 2 }, error: null }, undefined],
  [{ data: { success: true, reason: 'Ikki fayl' }, error: null }, undefined],
  [{ data: { error: 'Chat topilmadi' }, error: null }, 'Chat topilmadi'],
  [{ data: { success: false, reason: 'Bot ulanmagan', error: 'bot' }, error: null }, 'Bot ulanmagan'],
  [refused({ error: 'Ruxsat yo‘q' }), 'Ruxsat yo‘q'],
  [{ data: null, error: new FunctionsHttpError(new Response('Kun limiti tugadi', { status: 429 })) }, 'Kun limiti tugadi'],
  [refused({}), 'Amal bajarilmadi. Qayta urinib ko‘ring'],
  [unreachable, 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'],
])('answer %# of a server function', async (answer, error) => {
  invoke.mockResolvedValue(answer)
  const expected = error ? { ok: false, error } : { ok: true, data: answer.data }
  expect(await callFunction('telegram-backup', {}, undefined, ['reason', 'error'])).toEqual(expected)
})
