import { expect, test } from 'vitest'
import { followAddress, followHighlight } from './pageView'

const suppliers = [
  { id: 'register', supplier_type: 'debt_only', archived_at: null },
  { id: 'old', supplier_type: null, archived_at: null },
  { id: 'archived', supplier_type: 'debt_only', archived_at: '2026-12-31T10:00:00Z' },
] as const

test.each([
  ['?supplier=register', { mode: 'type1', supplierId: 'register' }],
  ['?supplier=old&highlight=row', { mode: 'type2', supplierId: 'old' }],
  ['?highlight=register', { mode: 'type1', supplierId: null }],
  ['?highlight=old', { mode: 'type2', supplierId: 'old' }],
  ['?supplier=nobody', { mode: 'entry', supplierId: null }],
  ['?highlight=archived', { mode: 'type1', supplierId: 'archived' }],
])('%s leads there', (address, place) => {
  expect(followAddress(address, suppliers)).toEqual(place)
})

test('a row that the search has found opens its tab, and leaves the next choice to the user', () => {
  const rows = [{ id: 'row', tur: 'tolov' as const }]
  const there = followHighlight({ tab: 'qarz', highlight: null }, 'row', rows)
  expect(there.tab).toBe('tolov')
  expect(followHighlight({ ...there, tab: 'qarz' }, 'row', rows).tab).toBe('qarz')
})
