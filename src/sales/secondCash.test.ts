import { expect, test } from 'vitest'
import {
  cashDayStatus,
  countCash,
  type LedgerMovement,
  ledgerCategoryEmoji,
  salesMoneyTotal,
  salesRegisterTotalPlus,
  summarizeLedger,
} from './secondCash'

const movement = (direction: string, category: string, amount: number, more: Partial<LedgerMovement> = {}): LedgerMovement => ({
  direction: direction as LedgerMovement['direction'],
  category,
  amount,
  reversed_at: null,
  reversal_of_id: null,
  ...more,
})

test('a hand-over leaves the till but not what the day had to hand over', () => {
  const day = [
    movement('in', 'sale_second_cash', 90_000),
    movement('in', 'surplus', 10_000),
    movement('out', 'expense', 10_000),
    movement('out', 'expense', 5000),
    movement('out', 'qora_kassa_out', 6000),
    movement('out', 'client_debt_issued', 5000),
    movement('out', 'employee_loan_issued', 4000),
    movement('out', 'collection_out', 60_000),
    movement('out', 'surplus_collection_out', 10_000),
  ]
  expect(summarizeLedger(day)).toMatchObject({
    totalIn: 100_000,
    totalOut: 100_000,
    net: 0,
    collectionOut: 70_000,
    cashRemaining: 70_000,
    surplusIn: 10_000,
    spendOut: 15_000,
  })
  expect(
    summarizeLedger(day)
      .outflow.map(({ label, amount }) => [label, amount])
      .slice(0, 3),
  ).toEqual([
    ['Inkassatsiya (topshirildi)', 60_000],
    ['Xarajat', 15_000],
    ['Ortiqcha summa inkassatsiyasi', 10_000],
  ])
})

test('a cancelled movement, its canceller and unknown kinds', () => {
  const day = summarizeLedger([
    movement('out', 'expense', 500, { reversed_at: '2026-09-10T08:00:00Z' }),
    movement('in', 'expense', 500, { reversal_of_id: 'x' }),
    movement('sideways', 'yangi_tur', 300),
  ])
  expect(day).toMatchObject({ totalIn: 0, outflow: [{ category: 'yangi_tur', label: 'yangi_tur', amount: 300 }] })
  expect(ledgerCategoryEmoji('yangi_tur')).toBe('•')
})

test.each([
  ['empty', []],
  ['clean', [movement('out', 'collection_out', 5000)]],
  ['clean', [movement('in', 'sale_second_cash', 0.3), movement('out', 'expense', 0.1), movement('out', 'customer_return', 0.2)]],
  ['negative', [movement('in', 'surplus', 10_000), movement('out', 'expense', 15_000)]],
  ['awaiting_collection', [movement('in', 'surplus', 10_000), movement('out', 'collection_out', 10_000)]],
])('a day is %s', (key, rows) => {
  expect(cashDayStatus(summarizeLedger(rows)).key).toBe(key)
})

test('the sale that is being entered lies over the ledger', () => {
  const rows = [movement('in', 'surplus', 1000), movement('out', 'collection_out', 1000), movement('out', 'expense', 400)]
  expect(countCash(rows)).toEqual({ balance: 600, surplus: 1000, income: 1000, outgo: 400, active: false })
  expect(countCash(rows, { uyga_pul: '50000', ortiqcha_summa: 10_000, qora_kassa: '5000', customer_return: -70 })).toEqual({
    balance: 55_600,
    surplus: 11_000,
    income: 61_000,
    outgo: 5400,
    active: true,
  })
})

test('the turnover leaves the off-book cash out', () => {
  const sale = { naxt: '100.1', humo: 200.2, uzkard: null, click: 'abc', qora_kassa: 5000, uyga_pul: 30, ortiqcha_summa: 7 }
  expect(salesMoneyTotal([sale, { qora_kassa: 9 }])).toBe(337.3)
  expect(salesRegisterTotalPlus([sale], -0.3)).toBe(300)
})
