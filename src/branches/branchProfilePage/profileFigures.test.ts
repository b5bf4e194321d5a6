import { expect, it } from 'vitest'
import { staffKpi, supplierFigures } from './profileFigures'

it('owes distributors whose goods are not paid yet, and no more than the business does', () => {
  const supplier = (id: string, supplier_type: 'expense_based' | 'debt_only' = 'expense_based') => ({
    id,
    nom: `Nika ${id}`,
    initial_debt: 0,
    supplier_type,
  })
  const suppliers = { a: supplier('a'), b: supplier('b'), c: supplier('c'), register: supplier('register', 'debt_only') }
  const entry = (supplier_id: keyof typeof suppliers, tur: 'qarz' | 'tolov' | 'qaytarish', miqdor: number, created_at: string) => ({
    supplier_id,
    tur,
    miqdor,
    created_at,
    suppliers: suppliers[supplier_id],
  })
  const entries = [
    entry('a', 'tolov', 300, '2026-09-20T08:00:00Z'),
    entry('b', 'qarz', 500, '2026-09-18T08:00:00Z'),
    entry('c', 'qarz', 500, '2026-09-17T08:00:00Z'),
    entry('register', 'qarz', 9000, '2026-09-17T08:00:00Z'),
    entry('b', 'qaytarish', 100, '2026-09-16T08:00:00Z'),
    entry('a', 'tolov', 40, '2026-08-01T08:00:00Z'),
    entry('a', 'qarz', 100, '2026-07-01T08:00:00Z'),
  ]
  // The director has paid a part of b's goods, and another branch owes c as well.
  const elsewhere = [
    { supplier_id: 'b', tur: 'tolov' as const, miqdor: 350 },
    { supplier_id: 'c', tur: 'qarz' as const, miqdor: 700 },
  ]
  expect(supplierFigures(entries, [...entries, ...elsewhere], Date.parse('2026-09-21'))).toEqual({
    totalDebt: 550,
    recentPayments: 300,
    largestDebt: 500,
    largestName: 'Nika c',
  })
})

it.each([
  ['always on time, 8 million sold', [false, false], 8_000_000, 100],
  ['never there, 3 million sold', [], 3_000_000, 15],
  ['late every second day', [false, true], 0, 30],
])('marks an employee: %s', (_case, arrivals, sold, kpi) => {
  const attendance = arrivals.map((isLate) => ({ user_id: 'a', isLate }))
  const sales = [{ user_id: 'a', naxt: sold, humo: 0, uzkard: null, click: 0 }]
  expect(staffKpi([{ user_id: 'a' }], attendance, sales)[0]).toMatchObject({ kpi, monthSales: sold })
})
