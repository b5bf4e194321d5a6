import { sumMoney } from '#/core/money'
import { statusOf, type TransferPair } from './transferModel'

/** What two branches have sent each other. `a` is the one whose id comes first. */
export type BranchPairBalance = {
  key: string
  a: string
  b: string
  aToB: number
  bToA: number
  /** On its way, in either direction. */
  pending: number
  /** Approved transfers. */
  opsCount: number
  lastAt: string
  items: TransferPair[]
}

/** In the order in which the pairs first occur. */
export function groupBranchPairs(transfers: readonly TransferPair[]): BranchPairBalance[] {
  const pairs = new Map<string, BranchPairBalance>()
  for (const transfer of transfers) {
    const { from_branch_id, to_branch_id, amount, created_at } = transfer
    if (!from_branch_id || !to_branch_id) continue
    const [a = '', b = ''] = [from_branch_id, to_branch_id].sort()
    const key = `${a}|${b}`
    const pair = pairs.get(key) ?? { key, a, b, aToB: 0, bToA: 0, pending: 0, opsCount: 0, lastAt: created_at, items: [] }
    pairs.set(key, pair)
    pair.items.push(transfer)
    if (Date.parse(created_at) > Date.parse(pair.lastAt)) pair.lastAt = created_at
    const status = statusOf(transfer)
    if (status === 'pending') pair.pending = sumMoney([pair.pending, amount])
    if (status !== 'approved') continue
    pair.opsCount++
    const direction = from_branch_id === a ? 'aToB' : 'bToA'
    pair[direction] = sumMoney([pair[direction], amount])
  }
  return [...pairs.values()]
}

/** Who has received more than he gave, and how much; nobody when they are even. */
export function pairBalance({ a, b, aToB, bToA }: BranchPairBalance): { net: number; debtor: string | null } {
  const net = sumMoney([aToB, -bToA])
  return { net: Math.abs(net), debtor: net === 0 ? null : net > 0 ? b : a }
}
