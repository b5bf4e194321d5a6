import { expect, test } from 'vitest'
import { type SupplierTxTotalRow, supplierBalance, supplierBalances } from './supplierDebt'

const row = (supplier_id: string, tur: SupplierTxTotalRow['tur'], miqdor: number | string | null): SupplierTxTotalRow => ({
  supplier_id,
  tur,
  miqdor,
})
const ledger = [
  row('a', 'qarz', 300_000),
  row('a', 'qarz', '200000.5'),
  row('a', 'qarz', null),
  row('a', 'tolov', 600_000),
  row('a', 'qaytarish', 50_000),
  row('other', 'qarz', 7),
]

test.each([
  ['expense_based', 500_000, { initialDebt: 500_000, debt: 350_000.5, isType1: false }],
  [null, 0, { initialDebt: 0, debt: -149_999.5, isType1: false }],
  ['debt_only', 500_000, { initialDebt: 0, debt: 0, isType1: true }],
] as const)('the balance of a distributor of type %s', (supplier_type, initial_debt, expected) => {
  const sums = { incoming: 500_000.5, payments: 600_000, returns: 50_000 }
  expect(supplierBalance({ id: 'a', supplier_type, initial_debt }, ledger)).toEqual({ ...sums, ...expected })
})

test('every distributor of the list has a balance, and nobody else', () => {
  const balances = supplierBalances([{ id: 'a' }, { id: 'new', initial_debt: 10 }], ledger)
  expect([...balances].map(([id, { debt }]) => [id, debt])).toEqual([
    ['a', -149_999.5],
    ['new', 10],
  ])
  expect(supplierBalance(null, ledger).incoming).toBe(500_007.5)
})
