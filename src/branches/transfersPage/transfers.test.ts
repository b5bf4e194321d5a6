import { describe, expect, it } from 'vitest'
import { groupBranchPairs, pairBalance } from './pairLedger'
import { modeTransfers, noTransferFilter, transferDays, transferFigures, visibleTransfers } from './transferLists'
import {
  canCancel,
  canDecide,
  canEdit,
  canReverse,
  isWaiting,
  pairTransferLogs,
  type TransferLog,
  type TransferStatus,
  transferReceiptId,
} from './transferModel'

const director = { isDirector: true, ownBranchId: null }
const managerOf = (ownBranchId: string | null) => ({ isDirector: false, ownBranchId })

function log(id: string, type: 'transfer_in' | 'transfer_out', more: Partial<TransferLog> = {}): TransferLog {
  const [branch_id, counterparty_branch_id] = type === 'transfer_out' ? ['a', 'b'] : ['b', 'a']
  const nothing = { note: null, created_by: null, reject_reason: null, source: null, approved_by: null, approved_at: null }
  const never = { cancelled_by: null, cancelled_at: null, reversed_by: null, reversed_at: null }
  const row = { id, type, branch_id, counterparty_branch_id, amount: 100, balance_after: 0, sana: '2026-03-10' }
  return { ...row, ...nothing, ...never, created_at: '2026-03-10T07:00:00Z', transfer_status: 'approved', transfer_group_id: null, ...more }
}

const transfer = (id: string, transfer_status: TransferStatus | null, more: Partial<TransferLog> = {}) => {
  const shared = { transfer_group_id: id, transfer_status, ...more }
  const [from, to] = [more.branch_id ?? 'a', more.counterparty_branch_id ?? 'b']
  return [
    log(`${id}-out`, 'transfer_out', shared),
    log(`${id}-in`, 'transfer_in', { ...shared, branch_id: to, counterparty_branch_id: from }),
  ]
}

it('joins the rows of a transfer, and keeps one whose other side is missing', () => {
  const [sent, received] = transfer('g', 'approved')
  const pairs = pairTransferLogs([
    log('lone', 'transfer_in', { counterparty_branch_id: null }),
    { ...(received as TransferLog), note: 'in', approved_by: 'manager' },
    { ...(sent as TransferLog), note: 'out', approved_by: null },
    log('half', 'transfer_in', { transfer_group_id: 'h' }),
  ])
  expect(pairs).toMatchObject([
    { key: 'g', from_branch_id: 'a', to_branch_id: 'b', note: 'out', approved_by: 'manager', out_log_id: 'g-out', in_log_id: 'g-in' },
    { key: 'h', from_branch_id: 'a', to_branch_id: 'b', out_log_id: null, in_log_id: 'half' },
    { key: 'lone', from_branch_id: '', to_branch_id: 'b', transfer_group_id: null },
  ])
  expect(pairs.map((pair) => canEdit(director, pair))).toEqual([true, false, false])
  expect(transferReceiptId('3f2a9c1e-77aa', 'x')).toBe('3F2A9C1E')
})

describe('rights', () => {
  it.each([
    ['the director', director, 'pending', [true, true, false]],
    ['the director', director, null, [false, false, true]],
    ['the sender', managerOf('a'), 'pending', [false, true, false]],
    ['the receiver', managerOf('b'), 'pending', [true, false, false]],
    ['the receiver', managerOf('b'), 'approved', [false, false, false]],
    ['a manager without a branch', managerOf(null), 'pending', [false, false, false]],
  ] as const)('let %s decide, cancel and reverse what is his', (_, viewer, status, rights) => {
    const [pair] = pairTransferLogs(transfer('g', status))
    if (!pair) throw new Error('no pair')
    expect([canDecide(viewer, pair), canCancel(viewer, pair), canReverse(viewer, pair)]).toEqual(rights)
  })

  it('leave a manager without a branch out of transfers of unknown sides', () => {
    const pairs = pairTransferLogs([log('lone', 'transfer_in', { counterparty_branch_id: null })])
    expect(visibleTransfers(pairs, managerOf(null), noTransferFilter)).toEqual([])
  })
})

it('sums what was approved, and what waits anywhere', () => {
  const backwards = { branch_id: 'b', counterparty_branch_id: 'a', amount: 30 }
  const pairs = pairTransferLogs([
    ...transfer('1', 'approved'),
    ...transfer('2', null, backwards),
    ...transfer('3', 'pending'),
    ...transfer('4', 'rejected', { created_at: '2026-03-09T10:00:00Z' }),
    ...transfer('5', 'approved', { branch_id: 'c', counterparty_branch_id: 'd' }),
  ])
  const waiting = pairTransferLogs([...transfer('3', 'pending'), ...transfer('old', 'pending', { amount: 7 })]).filter(isWaiting)
  const own = visibleTransfers(pairs, managerOf('a'), noTransferFilter)
  expect(transferFigures(own, waiting, managerOf('a'), '2026-03-10')).toEqual({ today: 3, sent: 100, received: 30, pending: 107 })
  expect(transferFigures(pairs, waiting, director, '2026-03-10')).toEqual({ today: 4, sent: 230, received: 230, pending: 107 })
  expect(modeTransfers(own, 'received', managerOf('a'), '2026-03-10').map(({ key }) => key)).toEqual(['2'])
  expect(modeTransfers(own, 'sent', managerOf('a'), '2026-03-10').map(({ key }) => key)).toEqual(['1', '4'])
})

it('balances what two branches have given each other', () => {
  const pairs = groupBranchPairs(
    pairTransferLogs([
      ...transfer('1', 'approved', { amount: 500 }),
      ...transfer('2', 'approved', { branch_id: 'b', counterparty_branch_id: 'a', amount: 200 }),
      ...transfer('3', 'pending', { amount: 40 }),
      ...transfer('4', 'cancelled', { created_at: '2026-03-12T10:00:00Z' }),
      log('lone', 'transfer_in', { counterparty_branch_id: null }),
    ]),
  )
  expect(pairs).toMatchObject([{ key: 'a|b', aToB: 500, bToA: 200, pending: 40, opsCount: 2, lastAt: '2026-03-12T10:00:00Z' }])
  expect(pairs.map(pairBalance)).toEqual([{ net: 300, debtor: 'b' }])
})

it.each([
  ['week', '', '', '2026-03-04', '2026-03-10'],
  ['custom', '', '', '2026-03-01', '2026-03-10'],
  ['custom', '2026-02-20', '2026-02-03', '2026-02-03', '2026-02-20'],
] as const)('reads %s from "%s" to "%s" as the days %s to %s', (period, start, end, from, to) => {
  expect(transferDays({ period, start, end }, '2026-03-10')).toEqual({ from, to })
})
