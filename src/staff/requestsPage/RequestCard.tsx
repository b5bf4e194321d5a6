import { useQuery } from '@tanstack/react-query'
import { CalendarDays } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Skeleton } from '#/core/ui/Skeleton'
import { TillWarning } from '#/sales/TillWarning'
import type { RequestDecision } from '../decideEmployeeRequest'
import {
  describeDays,
  type EmployeeRequest,
  requestedMoney,
  requestStatusMeta,
  requestTypeMeta,
  reviewerRoleLabel,
} from '../employeeRequests'
import { monthAttendanceQuery } from '../employeeStats'
import { MonthAttendance } from '../MonthAttendance'

type RequestCardProps = {
  request: EmployeeRequest
  names: ReadonlyMap<string, string>
  isOwn: boolean
  /** The viewer may decide it. */
  isForDecision: boolean
  isBusy: boolean
  /** The request has not just moved under the finger. */
  isSettled: boolean
  onDecide: (decision: RequestDecision) => void
}

export function RequestCard({ request, names, isOwn, isForDecision, isBusy, isSettled, onDecide }: RequestCardProps) {
  const { title, note, start_date, end_date, created_at } = request
  const status = requestStatusMeta(request.status)
  const amount = requestedMoney(request)
  const [day, time] = formatDateTime(created_at).split(' ')
  const requester = isOwn ? 'Siz' : (names.get(request.user_id) ?? "Noma'lum")
  return (
    <div className="grid grid-cols-1 gap-1">
      <div className="flex flex-wrap items-center gap-x-2">
        <h2 className="min-w-0 flex-1 basis-36 wrap-anywhere">{title}</h2>
        <Badge tone={status.tone}>{status.label}</Badge>
      </div>
      <p className="text-ink-3 text-sm wrap-anywhere">
        {requestTypeMeta(request.request_type).label} • {requester} •{' '}
        <span className="whitespace-nowrap">
          {day?.slice(0, 5)} {time}
        </span>
      </p>
      {start_date && end_date && (
        <p className="flex items-center gap-1.5 text-sm">
          <CalendarDays aria-hidden className="size-4 shrink-0 text-ink-3" />
          {describeDays(start_date, end_date)}
        </p>
      )}
      {amount > 0 && <Amount value={amount} unit="so'm" className="font-bold text-lg" />}
      {note && <p className="line-clamp-2 text-ink-2 text-sm wrap-anywhere">{note}</p>}
      {isForDecision && <RequesterFigures userId={request.user_id} />}
      {request.status !== 'pending' && (request.decided_by || request.reviewed_by_name) && <Verdict request={request} names={names} />}
      {isForDecision && <TillWarning branchId={request.branch_id} amount={amount} />}
      {isForDecision && (
        <fieldset
          aria-label={`${title}, ${requester}`}
          className={classes('mt-2 grid min-w-0 grid-cols-2 gap-2 md:max-w-80', !isSettled && 'resting')}
        >
          <Button variant="outline" size="small" disabled={isBusy} className="text-success" onClick={() => onDecide('approved')}>
            {isBusy ? '...' : 'Qabul qilish'}
          </Button>
          <Button variant="outline" size="small" disabled={isBusy} className="text-destructive" onClick={() => onDecide('rejected')}>
            {isBusy ? '...' : 'Rad etish'}
          </Button>
        </fieldset>
      )}
    </div>
  )
}

function RequesterFigures({ userId }: { userId: string }) {
  const { data, isLoading } = useQuery(monthAttendanceQuery(userId))
  return data ? <MonthAttendance {...data} /> : isLoading && <Skeleton className="h-14.5" />
}

function Verdict({ request, names }: Pick<RequestCardProps, 'request' | 'names'>) {
  const { status, decided_by, decided_at, reviewed_by_name, reviewed_by_role, rejection_reason } = request
  const isApproved = status === 'approved'
  const reviewer = reviewed_by_name || (decided_by ? (names.get(decided_by) ?? "Noma'lum") : 'Administrator')
  return (
    <div className={classes('mt-1 rounded-field px-3 py-2 text-sm wrap-anywhere', isApproved ? 'tone-success' : 'tone-destructive')}>
      <p>
        {reviewerRoleLabel(reviewed_by_role)} <b>{reviewer}</b> tomonidan {isApproved ? 'tasdiqlandi' : 'rad etildi'}
      </p>
      {decided_at && <p>{formatDateTime(decided_at)}</p>}
      {!isApproved && rejection_reason && <p>Sabab: {rejection_reason}</p>}
    </div>
  )
}
