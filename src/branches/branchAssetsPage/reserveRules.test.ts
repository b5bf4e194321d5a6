import { expect, it } from 'vitest'
import { previewTransfers, reserveScore, reserveTotals } from './reserveRules'

it.each([
  [1_000_000, 1_000_000, 0, 100],
  [1_000_000, 500_000, 100_000, 50],
  [1_000_000, 950_000, 50_000, 89],
  [1_000_000, 500_000, 200_000, 35],
  [1_000_000, -400_000, 900_000, 0],
  [1_000_000, 3_000_000, 0, 100],
])('rates a reserve of %i that stands at %i and lost %i with %i', (initial, balance, expired, score) => {
  expect(reserveScore(initial, balance, expired)).toBe(score)
})

it('joins the two sides of a transfer that lie less than five seconds apart; a lone one names the other', () => {
  const row = (id: string, type: 'transfer_in' | 'transfer_out', second: number, amount = 100) => ({
    id,
    type,
    amount,
    branch_id: id,
    counterparty_branch_id: `beside ${id}`,
    created_at: new Date(1000 * second).toISOString(),
    transfer_status: null,
  })
  const rows = [
    row('late', 'transfer_in', 25),
    row('out', 'transfer_out', 20),
    row('other', 'transfer_in', 19, 70),
    row('in', 'transfer_in', 15.1),
  ]
  expect(previewTransfers(rows).map(({ from, to }) => [from, to])).toEqual([
    ['beside late', 'late'],
    ['out', 'in'],
    ['beside other', 'other'],
  ])
})

it('counts as received and sent only what was approved', () => {
  const row = { id: '', branch_id: '', balance_before: 0, balance_after: 0, sana: '2026-12-31', created_at: '', note: null }
  const logs = (['approved', 'pending', 'rejected'] as const).flatMap((transfer_status) => [
    { ...row, type: 'transfer_in' as const, amount: 300, transfer_status },
    { ...row, type: 'transfer_out' as const, amount: 200, transfer_status },
  ])
  expect(reserveTotals([], [], logs)).toMatchObject({ received: 300, sent: 200 })
})

it('tells what of the total lies in closed branches', () => {
  const reserves = [70, 30].map((current_balance, index) => ({ id: '', branch_id: `${index}`, initial_amount: 50, current_balance }))
  expect(reserveTotals([{ id: '0' }], reserves, [])).toMatchObject({ balance: 100, inClosed: 30 })
})
