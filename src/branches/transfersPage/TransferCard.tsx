import { formatDateTime } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import type { NamesById } from '#/core/query/referenceData'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { MoneyText } from '#/core/ui/MoneyText'
import { TransferButtons, type TransferButtonsProps } from './TransferButtons'
import { statusOf, TRANSFER_STATUSES, type TransferPair, transferReceiptId } from './transferModel'

export type TransferNames = { branches: NamesById; staff: NamesById }

export const sidesOf = (pair: TransferPair, branches: NamesById) =>
  `${branches.get(pair.from_branch_id) ?? '—'} → ${branches.get(pair.to_branch_id) ?? '—'}`

/** When it was asked for, and by whom. */
export const originOf = ({ created_at, created_by }: TransferPair, staff: NamesById) =>
  formatDateTime(created_at) + (created_by ? ` · ${staff.get(created_by) ?? '—'}` : '')

/** One transfer of the history. */
export function TransferCard({ names, ...actions }: Omit<TransferButtonsProps, 'withCorrections'> & { names: TransferNames }) {
  const { pair } = actions
  const status = TRANSFER_STATUSES[statusOf(pair)]
  return (
    <li className="record grid gap-2">
      <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
        <span className="font-mono text-ink-3 text-sm">#{transferReceiptId(pair.transfer_group_id, pair.key)}</span>
        <Badge tone={status.tone}>{status.label}</Badge>
      </div>
      <div className="flex flex-wrap items-baseline justify-between gap-x-3">
        <p className="min-w-0 font-semibold wrap-anywhere">{sidesOf(pair, names.branches)}</p>
        <span className={classes('ml-auto font-semibold', status.ink)}>
          <MoneyText text={fmtSom(pair.amount)} />
        </span>
      </div>
      <div className="text-ink-3 text-sm">
        <p className="wrap-anywhere">{originOf(pair, names.staff)}</p>
        {pair.note && <p className="truncate text-ink-2">{pair.note}</p>}
        {statusOf(pair) === 'rejected' && pair.reject_reason && <p className="wrap-anywhere">Sabab: {pair.reject_reason}</p>}
        {statusOf(pair) === 'approved' && pair.approved_at && (
          <p className="wrap-anywhere">
            Tasdiqladi: {names.staff.get(pair.approved_by ?? '') ?? '—'} · {formatDateTime(pair.approved_at)}
          </p>
        )}
      </div>
      <TransferButtons {...actions} withCorrections />
    </li>
  )
}
