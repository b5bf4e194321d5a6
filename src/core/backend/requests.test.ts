import { expect, test } from 'vitest'
import { readEdgeFunctionError, toFriendlyError } from './errors'
import { fetchAllPages, withTimeout } from './requests'

test('a call that is never answered ends at its limit', async () => {
  const error = { name: 'TimeoutError', message: 'TIMEOUT:login (5ms)' }
  await expect(withTimeout(new Promise(() => {}), 5, 'login')).rejects.toMatchObject(error)
})

test.each([
  [1000, [0, 500, 1000]],
  [499, [0]],
])('%i rows come in pages', async (count, starts) => {
  const asked: number[] = []
  const rows = await fetchAllPages(async (from, to) => {
    asked.push(from)
    return { data: Array.from({ length: Math.max(0, Math.min(count, to + 1) - from) }, (_, i) => from + i), error: null }
  })
  expect(rows).toEqual(Array.from({ length: count }, (_, i) => i))
  expect(asked).toEqual(starts)
})

test('half a list is no list', async () => {
  const refused = new Error('refused')
  const read = fetchAllPages(async (from) => (from ? { data: null, error: refused } : { data: Array(500).fill(1), error: null }))
  await expect(read).rejects.toBe(refused)
})

test.each([
  [new TypeError('Failed to fetch'), 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'],
  [new DOMException('signal timed out', 'TimeoutError'), 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'],
  [{ message: 'timeout: permission denied' }, 'Server bilan aloqa yo‘q. Qayta urinib ko‘ring'],
  [{ message: 'permission denied for table sales' }, 'Bu amal uchun ruxsat yo‘q'],
  [{ message: 'new row violates row-level security policy for table "sales"' }, 'Bu amal uchun ruxsat yo‘q'],
  [{ message: 'Summa noto‘g‘ri' }, 'Summa noto‘g‘ri'],
  ['fetch', 'Amal bajarilmadi. Qayta urinib ko‘ring'],
])('error %o for the user', (error, text) => {
  expect(toFriendlyError(error)).toBe(text)
})

test.each([
  [{ context: Response.json({ error: 'Hisob bloklangan' }) }, 'Hisob bloklangan'],
  [{ context: Response.json({}) }, 'Xato'],
  [{ context: new Response('<html>') }, 'Xato'],
  [new TypeError('Failed to fetch'), 'Xato'],
])('refused server function %#', async (error, text) => {
  expect(await readEdgeFunctionError(error, 'Xato')).toBe(text)
})
