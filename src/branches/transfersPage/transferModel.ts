import type { Json } from '#/core/backend/database'
import { toAmount } from '#/core/money'
import type { Tone } from '#/core/ui/Badge'
import type { BranchBalanceLog } from '../branchBalance'

export const TRANSFER_COLUMNS =
  'id, branch_id, type, amount, balance_after, sana, note, created_at, created_by, transfer_status, transfer_group_id, counterparty_branch_id, reject_reason, source, approved_by, approved_at, cancelled_by, cancelled_at, reversed_by, reversed_at'

/** One side of a transfer. */
export type TransferLog = Pick<
  BranchBalanceLog,
  | 'id'
  | 'branch_id'
  | 'type'
  | 'amount'
  | 'balance_after'
  | 'sana'
  | 'note'
  | 'created_at'
  | 'created_by'
  | 'transfer_status'
  | 'transfer_group_id'
  | 'counterparty_branch_id'
  | 'reject_reason'
  | 'source'
  | 'approved_by'
  | 'approved_at'
  | 'cancelled_by'
  | 'cancelled_at'
  | 'reversed_by'
  | 'reversed_at'
>

export type TransferStatus = NonNullable<TransferLog['transfer_status']>

/** In the order of the filter. Money that did not move, or moved back, is muted. */
export const TRANSFER_STATUSES: Record<TransferStatus, { label: string; tone: Tone; ink: string }> = {
  pending: { label: 'Kutilmoqda', tone: 'warning', ink: 'text-warning' },
  approved: { label: 'Tasdiqlangan', tone: 'success', ink: 'text-success' },
  rejected: { label: 'Rad etilgan', tone: 'destructive', ink: 'text-ink-3 line-through' },
  cancelled: { label: 'Bekor qilingan', tone: 'neutral', ink: 'text-ink-3 line-through' },
  reversed: { label: 'Qaytarilgan', tone: 'neutral', ink: 'text-ink-3' },
}

/** A transfer as the screens see it. A side that is not known is an empty text. */
export type TransferPair = Pick<
  TransferLog,
  | 'created_at'
  | 'note'
  | 'created_by'
  | 'transfer_status'
  | 'reject_reason'
  | 'source'
  | 'transfer_group_id'
  | 'approved_by'
  | 'approved_at'
  | 'cancelled_by'
  | 'cancelled_at'
  | 'reversed_by'
  | 'reversed_at'
> & {
  /** The group's id, or that of a lone row. */
  key: string
  out_log_id: string | null
  in_log_id: string | null
  from_branch_id: string
  to_branch_id: string
  amount: number
}

/** One that waits for the receiver. */
export type PendingTransferItem = TransferPair & { transfer_group_id: string }

/** Rows from before the approval have no status. */
export const statusOf = ({ transfer_status }: Pick<TransferPair, 'transfer_status'>): TransferStatus => transfer_status ?? 'approved'

/** Joins the two sides of each transfer, the newest first. One whose other side is missing stands alone. */
export function pairTransferLogs(rows: readonly TransferLog[]): TransferPair[] {
  const groups = new Map<string, { out?: TransferLog; in?: TransferLog }>()
  const lone: TransferPair[] = []
  for (const row of rows) {
    const side = row.type === 'transfer_out' ? 'out' : 'in'
    if (row.transfer_group_id) groups.set(row.transfer_group_id, { ...groups.get(row.transfer_group_id), [side]: row })
    else lone.push(...toPair(row.id, { [side]: row }))
  }
  const pairs = [...groups].flatMap(([id, sides]) => toPair(id, sides))
  return [...pairs, ...lone].sort((a, b) => Date.parse(b.created_at) - Date.parse(a.created_at))
}

function toPair(key: string, { out, in: into }: { out?: TransferLog; in?: TransferLog }): TransferPair[] {
  const asked = out ?? into
  const answered = into ?? out
  if (!asked || !answered) return []
  const { created_at, note, created_by, transfer_status, reject_reason, source, transfer_group_id } = asked
  const { approved_by, approved_at, cancelled_by, cancelled_at, reversed_by, reversed_at } = answered
  return [
    {
      key,
      transfer_group_id,
      out_log_id: out?.id ?? null,
      in_log_id: into?.id ?? null,
      from_branch_id: out?.branch_id ?? into?.counterparty_branch_id ?? '',
      to_branch_id: into?.branch_id ?? out?.counterparty_branch_id ?? '',
      amount: toAmount(asked.amount),
      created_at,
      note,
      created_by,
      transfer_status,
      reject_reason,
      source,
      approved_by,
      approved_at,
      cancelled_by,
      cancelled_at,
      reversed_by,
      reversed_at,
    },
  ]
}

export const isWaiting = (pair: TransferPair): pair is PendingTransferItem =>
  pair.transfer_group_id !== null && statusOf(pair) === 'pending'

/** Who looks at the transfers. A manager without a branch has no part in any. */
export type Viewer = { isDirector: boolean; ownBranchId: string | null }

const isOwn = ({ ownBranchId }: Viewer, branchId: string) => Boolean(ownBranchId) && ownBranchId === branchId
export const isSender = (viewer: Viewer, pair: TransferPair) => isOwn(viewer, pair.from_branch_id)
export const isReceiver = (viewer: Viewer, pair: TransferPair) => isOwn(viewer, pair.to_branch_id)

export const canSee = (viewer: Viewer, pair: TransferPair) => viewer.isDirector || isSender(viewer, pair) || isReceiver(viewer, pair)
/** Approve or reject. */
export const canDecide = (viewer: Viewer, pair: TransferPair) =>
  statusOf(pair) === 'pending' && (viewer.isDirector || isReceiver(viewer, pair))
export const canCancel = (viewer: Viewer, pair: TransferPair) =>
  statusOf(pair) === 'pending' && (viewer.isDirector || isSender(viewer, pair))
export const canReverse = (viewer: Viewer, pair: TransferPair) => statusOf(pair) === 'approved' && viewer.isDirector
export const canEdit = (viewer: Viewer, pair: TransferPair) =>
  viewer.isDirector && Boolean(pair.out_log_id && pair.in_log_id && pair.from_branch_id && pair.to_branch_id)
export const canDelete = (viewer: Viewer, pair: TransferPair) => viewer.isDirector && Boolean(pair.out_log_id || pair.in_log_id)

/** The short number on receipts: "3F2A9C1E". */
export function transferReceiptId(groupId: string | null, key: string): string {
  return (groupId || key).replaceAll('-', '').slice(0, 8).toUpperCase() || '—'
}

export type TransferDeviceInfo = { ua: string; platform: string; lang: string; screen: string; ts: string }

/** From which device a transfer was asked for or decided; null when it does not tell. */
export function collectDeviceInfo(): (TransferDeviceInfo & Json) | null {
  try {
    const { userAgent: ua, platform, language: lang } = navigator
    return { ua, platform, lang, screen: `${screen.width}x${screen.height}`, ts: new Date().toISOString() }
  } catch {
    return null
  }
}
