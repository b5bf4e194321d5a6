import { formatDateTime } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import type { NamesById } from '#/core/query/referenceData'
import { Badge } from '#/core/ui/Badge'
import { EntryRow } from '#/core/ui/EntryRow'
import { MoneyText } from '#/core/ui/MoneyText'
import { onlyPossible, type TransferActionsProps, transferActions } from './transferActions'
import { statusOf, TRANSFER_STATUSES, type TransferPair, transferReceiptId } from './transferModel'

export type TransferNames = { branches: NamesById; staff: NamesById }

export const sidesOf = (pair: TransferPair, branches: NamesById) =>
  `${branches.get(pair.from_branch_id) ?? '—'} → ${branches.get(pair.to_branch_id) ?? '—'}`

/** When it was asked for, and by whom. */
export const originOf = ({ created_at, created_by }: TransferPair, staff: NamesById) =>
  formatDateTime(created_at) + (created_by ? ` · ${staff.get(created_by) ?? '—'}` : '')

/** One transfer of the history. What waits stands in full among those that wait. */
export function TransferCard({ names, ...asked }: TransferActionsProps & { names: TransferNames }) {
  const { pair } = asked
  const status = statusOf(pair)
  const { label, tone, ink } = TRANSFER_STATUSES[status]
  return (
    <li className="record py-2">
      <EntryRow
        name={sidesOf(pair, names.branches)}
        amount={
          <span className={ink}>
            <MoneyText text={fmtSom(pair.amount)} />
          </span>
        }
        detail={`#${transferReceiptId(pair.transfer_group_id, pair.key)} · ${formatDateTime(pair.created_at)}`}
        badge={<Badge tone={tone}>{label}</Badge>}
        actions={onlyPossible(Object.values(transferActions(asked)))}
      >
        <div className="flex flex-wrap gap-x-4">
          {status !== 'pending' && (pair.created_by || pair.note) && (
            <p className="line-clamp-2">
              {[pair.created_by && (names.staff.get(pair.created_by) ?? '—'), pair.note].filter(Boolean).join(' · ')}
            </p>
          )}
          {status === 'approved' && pair.approved_at && (
            <p>
              Tasdiqladi: {names.staff.get(pair.approved_by ?? '') ?? '—'} · {formatDateTime(pair.approved_at)}
            </p>
          )}
          {status === 'rejected' && pair.reject_reason && <p>Sabab: {pair.reject_reason}</p>}
        </div>
      </EntryRow>
    </li>
  )
}
