import { expect, it } from 'vitest'
import { staffKpi, supplierFigures } from './profileFigures'

it('owes only distributors whose goods are not paid yet', () => {
  const entry = (supplier_id: string, tur: string, miqdor: number, created_at: string) => ({ supplier_id, tur, miqdor, created_at })
  const entries = [
    entry('a', 'tolov', 300, '2026-09-20T08:00:00Z'),
    entry('b', 'qarz', 500, '2026-09-18T08:00:00Z'),
    entry('c', 'qarz', 500, '2026-09-17T08:00:00Z'),
    entry('b', 'qaytarish', 100, '2026-09-16T08:00:00Z'),
    entry('a', 'tolov', 40, '2026-08-01T08:00:00Z'),
    entry('a', 'qarz', 100, '2026-07-01T08:00:00Z'),
  ]
  const names = new Map([['c', 'Nika']])
  expect(supplierFigures(entries, names, Date.parse('2026-09-21'))).toEqual({
    totalDebt: 900,
    recentPayments: 300,
    largestDebt: 500,
    largestName: 'Nika',
  })
})

it.each([
  ['always on time, 8 million sold', ['normal', 'erta'], 8_000_000, 100],
  ['never there, 3 million sold', [], 3_000_000, 15],
  ['late every second day', ['normal', 'kech'], 0, 30],
])('marks an employee: %s', (_case, statuses, sold, kpi) => {
  const attendance = statuses.map((status) => ({ user_id: 'a', status }))
  const sales = [{ user_id: 'a', naxt: sold, humo: 0, uzkard: null, click: 0 }]
  expect(staffKpi([{ user_id: 'a' }], attendance, sales)[0]).toMatchObject({ kpi, monthSales: sold })
})
