import { expect, test } from 'vitest'
import type { CashLedgerEntry } from '../secondCash'
import { countTill, type TillRecords } from './countTill'
import type { WaitingExpense } from './waitingExpenses'
import type { WaitingSale } from './waitingSales'

const day = '2026-10-06'
const booked = (category: CashLedgerEntry['category'], amount: number) =>
  ({ category, amount, direction: category.endsWith('_out') || category === 'expense' ? 'out' : 'in' }) as CashLedgerEntry
const sale = (sana: string, uyga_pul: number, more: Partial<WaitingSale> = {}) =>
  ({ row: { sana, uyga_pul }, enteredAt: 5, ...more }) as WaitingSale
const expense = (sana: string, miqdor: number, enteredAt = 1) => ({ enteredAt, row: { sana, miqdor } }) as WaitingExpense
const nothing: TillRecords = { day, booked: [], otherDays: 0, sales: [], expenses: [] }

test.each<[string, Partial<TillRecords>, till: number, ofDay: number]>([
  ['rent out of what earlier days have brought', { otherDays: 6620, booked: [booked('expense', 2150)] }, 4470, -2150],
  [
    'an evening on which all was handed over',
    { otherDays: -900, booked: [booked('sale_second_cash', 900), booked('collection_out', 900)] },
    0,
    900,
  ],
  ['two days without a network', { otherDays: 100, sales: [sale('2026-10-05', 700), sale(day, 300)] }, 1100, 300],
  [
    'a sale of yesterday that arrived, but not its return',
    {
      otherDays: 700,
      sales: [sale('2026-10-05', 700, { isSaleStored: true, customerReturn: { summa: 60 } as WaitingSale['customerReturn'] })],
    },
    640,
    0,
  ],
  [
    'an expense behind the sale that closed the day',
    { sales: [sale(day, 300)], expenses: [expense(day, 20), expense(day, 50, 9)] },
    230,
    280,
  ],
  ['a sale that is being entered', { otherDays: 100, draft: { uyga_pul: '300', customer_return: 50 } }, 350, 250],
])('the drawer holds, after %s', (_name, records, till, ofDay) => {
  expect(countTill({ ...nothing, ...records })).toMatchObject({ till, balance: ofDay })
})
