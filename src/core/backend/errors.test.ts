import { expect, test } from 'vitest'
import { NO_CONNECTION, toFriendlyError } from './errors'

const failed = 'Saqlanmadi'
const forbidden = 'Bu amal uchun ruxsat yo‘q'

test.each([
  ['a rule of the backend', { code: 'P0001', message: 'Balans yetarli emas' }, 'Balans yetarli emas'],
  ['a right, in words', { code: '42501', message: 'Bu xodim muzlatilgan' }, 'Bu xodim muzlatilgan'],
  ['a right, in none', { code: '42501', message: 'new row violates row-level security policy for table "sales"' }, forbidden],
  ['a right, in a sign', { code: '42501', message: 'PERMISSION_DENIED' }, forbidden],
  ['a missing record', { code: '23503', message: 'insert or update on table "sales" violates foreign key constraint "x"' }, failed],
  ['too many rows', { code: 'PGRST116', message: 'JSON object requested, multiple (or no) rows returned' }, failed],
  ['the store of files', { statusCode: '413', message: 'The object exceeded the maximum allowed size' }, failed],
  [
    '16 digits',
    { code: '23514', message: 'new row for relation "sales" violates check constraint "sales_limits_check"' },
    'Summa juda katta',
  ],
  ['more than a column holds', { code: '22003', message: 'numeric field overflow' }, 'Summa juda katta'],
  ['a check of the application', new Error('Summani kiriting'), 'Summani kiriting'],
  ['no network', new TypeError('Failed to fetch'), NO_CONNECTION],
  ['no network on an iPhone', new TypeError('Load failed'), NO_CONNECTION],
  ['a request that was broken off', new DOMException('signal timed out', 'TimeoutError'), NO_CONNECTION],
  ['nothing', undefined, failed],
])('%s', (_name, error, words) => {
  expect(toFriendlyError(error, failed)).toBe(words)
})
