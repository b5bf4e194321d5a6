import { expect, test } from 'vitest'
import { type BalanceLogRow, balanceEventLabel, canViewBranchBalance, summarizeBalanceLogs } from './branchBalance'

const entry = (entries: Partial<BalanceLogRow>): BalanceLogRow => ({
  id: 'x',
  branch_id: 'b',
  type: 'deposit',
  amount: 10,
  balance_before: null,
  balance_after: 100,
  sana: '2026-05-01',
  created_at: '2026-05-01T05:00:00Z',
  note: null,
  transfer_status: null,
  ...entries,
})

test.each<[string, Partial<BalanceLogRow>, number | null | undefined]>([
  ['goods come in', { type: 'supplier_in' }, 10],
  ['a sale takes them out', { type: 'sale_expense' }, -10],
  ['an expense moves nothing', { type: 'expense', note: 'Xarajat (avto): Ijara' }, 0],
  ['one that was a loan does', { type: 'expense', note: 'Xarajat (avto): Xodim qarzi' }, -10],
  ['a loan itself does not', { type: 'loan' }, 0],
  ['nor does its deletion', { type: 'adjust', note: 'Xodim qarzi o‘chirildi', balance_before: 90 }, 0],
  ['nor a payment to a distributor', { type: 'adjust', note: 'Pastavshikka tolov (avto)', balance_before: 90 }, 0],
  ['an approved transfer counts', { type: 'transfer_out', transfer_status: 'approved' }, -10],
  ['any other does not', { type: 'transfer_out', transfer_status: null }, undefined],
  ['balances tell what a correction did', { type: 'adjust', note: 'Distribyutorga qaytarish (avto)', balance_before: 130 }, -30],
  ['without them its note', { type: 'adjust', note: "Pastavshik tovar kelishi o'chirildi — qaytarildi" }, -10],
  ['or its sign', { type: 'adjust', amount: -7, note: 'Tuzatish' }, -7],
  ['nobody knows what an old stocktaking did', { type: 'adjust', note: 'Qoʻlda tahrirlash: yil boshi' }, null],
  ['a kind that is not known moves nothing', { type: 'gift' as 'init' }, 0],
])('%s', (_, row, effect) => {
  expect(summarizeBalanceLogs([entry(row)], null, 0).details.get('x')?.effect).toBe(effect)
})

test('a period adds up what the filter chooses, and opens and closes with all that counts', () => {
  const rows = [
    entry({ id: 'c', type: 'sale_expense', amount: 30, balance_after: 120, created_at: '2026-05-01T09:00:00Z' }),
    entry({ id: 'a', type: 'supplier_in', amount: 50, balance_after: 150 }),
    entry({ id: 'd', type: 'transfer_out', amount: 70, balance_after: 50, sana: '2026-05-02', transfer_status: 'pending' }),
    entry({ id: 'e', type: 'adjust', balance_after: 125, sana: '2026-05-02' }),
  ]
  const all = { count: 3, income: 55, outflow: 30, unknown: 0, opening: 100, closing: 125 }
  expect(summarizeBalanceLogs(rows, null, 7)).toMatchObject(all)
  expect(summarizeBalanceLogs(rows, 100, 7, 'sale_expense')).toMatchObject({ ...all, count: 1, income: 0 })
  expect(summarizeBalanceLogs([], 100, 7)).toMatchObject({ count: 0, opening: 100, closing: 100 })
  expect(summarizeBalanceLogs([], null, 7)).toMatchObject({ opening: 7, closing: 7 })
})

test.each([
  [{ type: 'adjust', note: 'Pastavshikka tolov (avto)' }, 'Distribyutorga to‘lov (avto)'],
  [{ type: 'adjust', note: "Qo'lda tahrirlash" }, 'Inventarizatsiya'],
  [{ type: 'adjust', note: null }, 'Tuzatish/qaytarish'],
  [{ type: 'gift' as 'init', note: null }, 'Boshqa hodisa'],
] as const)('the entry %j is called %s', (row, label) => {
  expect(balanceEventLabel(row)).toBe(label)
})

test.each([
  ['direktor', null, true],
  ['menejer', 'b', true],
  ['menejer', 'other', false],
  ['xodim', 'b', false],
])('a %s of branch %s sees the reserve of branch b: %s', (role, ownBranch, sees) => {
  expect(canViewBranchBalance(role, ownBranch, 'b')).toBe(sees)
})
