import { expect, it } from 'vitest'
import type { CashLedgerEntry } from '../secondCash'
import { groupByCategory, sumCancelled, sumFlow } from './categoryGroups'

const row = (category: string, direction: string, amount: number) => ({ category, direction, amount }) as CashLedgerEntry

it('counts every movement, and a cancelled one comes to nothing in its category', () => {
  const rows = [
    { ...row('expense', 'in', 50_000), reversal_of_id: 'the next one' },
    row('expense', 'out', 50_000),
    row('sale_second_cash', 'in', 300_000),
    row('collection_out', 'out', 400_000),
  ]
  expect(sumFlow(rows)).toEqual({ totalIn: 350_000, totalOut: 450_000, net: -100_000 })
  expect(sumCancelled(rows)).toBe(50_000)
  expect(groupByCategory(rows).map(({ category, net, rows: { length } }) => [category, net, length])).toEqual([
    ['collection_out', -400_000, 1],
    ['sale_second_cash', 300_000, 1],
    ['expense', 0, 2],
  ])
})
