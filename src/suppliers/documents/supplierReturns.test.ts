import { expect, test } from 'vitest'
import { filterReturns, noReturnsFilter, type SupplierReturnRow } from './supplierReturns'

const row = (id: string, more: Partial<SupplierReturnRow>): SupplierReturnRow => ({
  id,
  supplier_id: 'farm',
  miqdor: 100,
  sana: '2026-03-05',
  sabab: null,
  branch_id: 'b1',
  created_by: 'u1',
  created_at: '2026-03-05T04:00:00Z',
  suppliers: { nom: 'Toshkent Farm' },
  ...more,
})
const returns = [
  row('1', { miqdor: 1500 }),
  row('2', { branch_id: 'b2', sana: '2026-03-06' }),
  row('3', { created_by: 'u2', supplier_id: 'buloq' }),
]
const names = {
  branchNameById: new Map([
    ['b1', 'Chilonzor'],
    ['b2', 'Sergeli'],
  ]),
  employeeNameById: new Map([['u2', 'Dilshod']]),
}

test.each([
  [{}, '123'],
  [{ search: ' 1500' }, '1'],
  [{ search: 'SERGELI' }, '2'],
  [{ search: 'dilshod' }, '3'],
  [{ branchId: 'b1', supplierId: 'farm' }, '1'],
  [{ employeeId: 'u1', from: '2026-03-06' }, '2'],
  [{ to: '2026-03-05' }, '13'],
  [{ from: '2026-03-07', to: '2026-03-01' }, ''],
])('the filter %o shows the returns "%s"', (filter, shown) => {
  const found = filterReturns(returns, { ...noReturnsFilter, ...filter }, names)
  expect(found.map(({ id }) => id).join('')).toBe(shown)
})
