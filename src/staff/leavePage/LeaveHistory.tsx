import type { UseQueryResult } from '@tanstack/react-query'
import { formatDateTime } from '#/core/days'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { LeaveStatusBadge } from './LeaveStatusBadge'
import { describeDecider, type LeaveRequest } from './leaveRequests'

const cut = (text: string | null, width: string) => (text ? <span className={`line-clamp-2 wrap-anywhere ${width}`}>{text}</span> : '—')
const REASON: Column<LeaveRequest> = { label: 'Sabab', value: ({ sabab }) => cut(sabab, 'max-w-50') }
const STATUS: Column<LeaveRequest> = { label: 'Holat', value: ({ status }) => <LeaveStatusBadge status={status} /> }
const DECIDER: Column<LeaveRequest> = { label: 'Qaror qilgan', value: describeDecider }
const NOTE: Column<LeaveRequest> = { label: 'Direktor izohi', value: ({ decision_note }) => cut(decision_note, 'max-w-55') }

const OWN_COLUMNS: Column<LeaveRequest>[] = [
  { label: 'Boshlanish', value: ({ boshlanish_sana }) => boshlanish_sana },
  { label: 'Tugash', value: ({ tugash_sana }) => tugash_sana },
  REASON,
  STATUS,
  DECIDER,
  { label: 'Qaror sanasi', value: ({ decided_at }) => formatDateTime(decided_at) || '—' },
  NOTE,
  { label: 'Yuborilgan', value: ({ created_at }) => formatDateTime(created_at) },
]

const ALL_COLUMNS: Column<LeaveRequest>[] = [
  { label: 'Xodim', value: ({ profiles }) => profiles?.ism || '—' },
  {
    label: "Sana oralig'i",
    value: ({ boshlanish_sana, tugash_sana }) => (
      <>
        {boshlanish_sana} <span className="inline-block">→ {tugash_sana}</span>
      </>
    ),
  },
  REASON,
  STATUS,
  DECIDER,
  {
    label: 'Qaror vaqti',
    value: ({ decided_at, status }) => formatDateTime(decided_at) || (status === 'auto_rejected' ? 'Avtomatik' : '—'),
  },
  NOTE,
]

type LeaveHistoryProps = { query: UseQueryResult<LeaveRequest[]>; rows: readonly LeaveRequest[] | undefined }

export const MyLeaves = (props: LeaveHistoryProps) => (
  <Records {...props} empty="So'rov topilmadi" columns={OWN_COLUMNS} card={(leave) => <LeaveCard leave={leave} isOwn />} />
)

export const DecidedLeaves = (props: LeaveHistoryProps) => (
  <Records {...props} empty="Tarix topilmadi" columns={ALL_COLUMNS} card={(leave) => <LeaveCard leave={leave} />} />
)

function LeaveCard({ leave, isOwn }: { leave: LeaveRequest; isOwn?: boolean }) {
  const days = `${leave.boshlanish_sana} → ${leave.tugash_sana}`
  return (
    <div className="grid grid-cols-1 gap-1">
      <div className="flex items-start justify-between gap-2">
        <h2 className="min-w-0 wrap-anywhere">{isOwn ? days : leave.profiles?.ism || '—'}</h2>
        <LeaveStatusBadge status={leave.status} />
      </div>
      {!isOwn && <p>{days}</p>}
      {leave.sabab && <p className="text-ink-2 text-sm wrap-anywhere">{leave.sabab}</p>}
      <div className="rounded-field bg-sunken px-3 py-2 text-sm wrap-anywhere">
        <p>
          Qaror: {describeDecider(leave)}
          {leave.decided_at && ` · ${formatDateTime(leave.decided_at)}`}
        </p>
        {leave.decision_note && <p className="text-ink-2 italic">{leave.decision_note}</p>}
      </div>
      {isOwn && <p className="text-ink-3 text-sm">Yuborilgan: {formatDateTime(leave.created_at)}</p>}
    </div>
  )
}
