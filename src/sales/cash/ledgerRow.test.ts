import { expect, test } from 'vitest'
import type { CashLedgerEntry } from '../secondCash'
import { describeLedgerRow } from './ledgerRow'

const row = {
  branch_id: 'b1',
  category: 'expense',
  direction: 'out',
  amount: 1500,
  occurred_at: '2026-09-10T19:05:00Z',
  txn_no: 'TX-000123',
  created_by: 'ali',
  doc_no: null,
  balance_before: 2000,
  balance_after: 500,
} as CashLedgerEntry

test('a movement names its time in Tashkent and what is known of it', () => {
  const branchNames = new Map([['b2', 'Yunusobod']])
  expect(describeLedgerRow(row)).toMatchObject({
    title: '🧾 Xarajat',
    amount: "−1\u00a0500 so'm",
    detail: '00:05 · TX-000123',
    balance: "Balans: 2\u00a0000 so'm → 500 so'm",
  })
  expect(describeLedgerRow({ ...row, doc_no: '7' }, { names: new Map([['ali', 'Ali']]), branchNames, showBranch: true }).detail).toBe(
    '00:05 · TX-000123 · Filial · Ali · №7',
  )
})

test('a movement that cancels another keeps its own direction', () => {
  expect(describeLedgerRow({ ...row, direction: 'in', reversal_of_id: 'x' })).toMatchObject({
    title: '🧾 Bekor qilindi — Xarajat',
    amount: "+1\u00a0500 so'm",
    isReversal: true,
  })
})
