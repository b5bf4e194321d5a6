import { sumMoney, toAmount } from '#/core/money'
import type { Tone } from '#/core/ui/Badge'
import { type BalanceLogRow, type BranchBalanceLog, balanceLogEffect, isCountedLog } from '../branchBalance'
import type { Reserve } from '../reserve/reserveQueries'

/** How the reserve stands against its beginning, and what share of it has expired: from 0 to 100. */
export function reserveScore(initial: number, balance: number, expired: number): number {
  const [left, lost] = initial > 0 ? [balance / initial, expired / initial] : [0, 0]
  return Math.min(100, Math.max(0, Math.round(left * 70 + (1 - Math.min(lost * 5, 1)) * 30)))
}

export type BranchAssetMetrics = {
  branch: { id: string; nom: string }
  asset: Reserve | undefined
  initial: number
  balance: number
  /** Of the period. */
  sales: number
  expired: number
  score: number
}

const sumOf = (logs: readonly BalanceLogRow[], type: BalanceLogRow['type']) =>
  sumMoney(logs.filter((log) => log.type === type && isCountedLog(log)).map(({ amount }) => amount))

/** What each branch has, and what the period's entries did to it. */
export function branchMetrics(
  branches: readonly { id: string; nom: string }[],
  reserves: readonly Reserve[],
  logs: readonly BalanceLogRow[],
): BranchAssetMetrics[] {
  return branches.map((branch) => {
    const asset = reserves.find(({ branch_id }) => branch_id === branch.id)
    const own = logs.filter(({ branch_id }) => branch_id === branch.id)
    const [initial, balance] = [toAmount(asset?.initial_amount), toAmount(asset?.current_balance)]
    const expired = sumOf(own, 'expired')
    return { branch, asset, initial, balance, sales: sumOf(own, 'sale_expense'), expired, score: reserveScore(initial, balance, expired) }
  })
}

/** With those of closed branches, as their transfers count too. `open` are the branches that are listed below. */
export function reserveTotals(open: readonly { id: string }[], reserves: readonly Reserve[], logs: readonly BalanceLogRow[]) {
  const balanceOf = (some: readonly Reserve[]) => sumMoney(some.map(({ current_balance }) => current_balance))
  return {
    initial: sumMoney(reserves.map(({ initial_amount }) => initial_amount)),
    balance: balanceOf(reserves),
    inClosed: balanceOf(reserves.filter(({ branch_id }) => !open.some(({ id }) => id === branch_id))),
    received: sumOf(logs, 'transfer_in'),
    sent: sumOf(logs, 'transfer_out'),
  }
}

const OPERATION_LABELS: Partial<Record<BalanceLogRow['type'], string>> = {
  init: 'Ishga tushirish',
  deposit: "Qo'shildi",
  sale_expense: 'Savdo (avto)',
  expired: "Muddati o'tgan",
  adjust: 'Tuzatish',
  supplier_in: 'Distribyutor (avto)',
  transfer_in: 'Transfer qabul',
  transfer_out: 'Transfer yuborildi',
}

export const operationLabel = (type: BalanceLogRow['type']): string => OPERATION_LABELS[type] ?? type

/** What moves nothing has neither sign nor colour. */
export function operationSign(log: BalanceLogRow): { sign: '+' | '−' | ''; tone: Tone } {
  const effect = balanceLogEffect(log, null) ?? 0
  if (effect === 0) return { sign: '', tone: 'neutral' }
  return effect > 0 ? { sign: '+', tone: 'success' } : { sign: '−', tone: 'destructive' }
}

export type TransferRow = Pick<
  BranchBalanceLog,
  'id' | 'branch_id' | 'counterparty_branch_id' | 'type' | 'amount' | 'created_at' | 'transfer_status'
>
type PreviewItem = {
  id: string
  from: string | null
  to: string | null
  amount: number
  created_at: string
  /** Whether the money has moved. */
  isApproved: boolean
}

const PAIR_MS = 5000
const PREVIEW_ITEMS = 5

const previewOf = ({ id, amount, created_at, transfer_status }: TransferRow) => ({
  id,
  amount: toAmount(amount),
  created_at,
  isApproved: (transfer_status ?? 'approved') === 'approved',
})

/**
 * The latest transfers, the two sides of each found by their time and amount. `rows` come with the newest first.
 * A manager reads only the side of his branch, which names the other one.
 */
export function previewTransfers(rows: readonly TransferRow[]): PreviewItem[] {
  const incoming = rows.filter(({ type }) => type === 'transfer_in')
  const items = rows
    .filter(({ type }) => type === 'transfer_out')
    .map((out): PreviewItem => {
      const isOtherSide = ({ created_at, amount }: TransferRow) =>
        Math.abs(Date.parse(created_at) - Date.parse(out.created_at)) < PAIR_MS && toAmount(amount) === toAmount(out.amount)
      const position = incoming.findIndex(isOtherSide)
      const [other] = position < 0 ? [] : incoming.splice(position, 1)
      return { ...previewOf(out), from: out.branch_id, to: other?.branch_id ?? out.counterparty_branch_id }
    })
  const lone = incoming.map((row) => ({ ...previewOf(row), from: row.counterparty_branch_id, to: row.branch_id }))
  return [...items, ...lone].sort((a, b) => Date.parse(b.created_at) - Date.parse(a.created_at)).slice(0, PREVIEW_ITEMS)
}
