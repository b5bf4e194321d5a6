import { useQuery } from '@tanstack/react-query'
import { ChevronDown } from 'lucide-react'
import { Amount } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Tile } from '#/core/ui/ListRow'
import { TillWarning } from '#/sales/TillWarning'
import type { RequestDecision } from '#/staff/decideEmployeeRequest'
import { requestedMoney } from '#/staff/employeeRequests'
import { monthAttendanceQuery } from '#/staff/employeeStats'
import { MonthAttendance } from '#/staff/MonthAttendance'
import { describeMoment, describeRequestedDays, type PendingRequest, pendingRequestType } from './pendingRequests'

type RequestEntryProps = {
  request: PendingRequest
  isNewest: boolean
  isBusy: boolean
  /** The request has not just come or moved under the finger. */
  isSettled: boolean
  /** How the requester came to work this month is shown. */
  isOpen: boolean
  onToggle: () => void
  onDecide: (decision: RequestDecision) => void
}

export function RequestEntry({ request, isNewest, isBusy, isSettled, isOpen, onToggle, onDecide }: RequestEntryProps) {
  const { title, note, request_type, user_id, requesterName, created_at } = request
  const { data: month } = useQuery(monthAttendanceQuery(user_id))
  const { label, icon: Icon } = pendingRequestType(request_type)
  const days = describeRequestedDays(request)
  const amount = requestedMoney(request)
  return (
    <li
      className={classes(
        'flex w-[90%] shrink-0 snap-center flex-col gap-2 border-l px-4 pt-3 pb-3.5 first:border-l-0 only:w-full sm:w-80 sm:border-l-0 sm:border-r',
        isNewest && 'bg-primary-soft/50',
      )}
    >
      <div className="flex items-center gap-3">
        <Tile className="tone-primary">
          <Icon />
        </Tile>
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-2">
            <h3 className="line-clamp-2 min-w-0 flex-[1_1_7rem] wrap-anywhere">{title}</h3>
            <Badge className="-my-1">{label}</Badge>
          </div>
          <p className="text-ink-3 text-sm wrap-anywhere">
            {requesterName ?? '...'} <span className="whitespace-nowrap">• {describeMoment(created_at)}</span>
          </p>
        </div>
      </div>
      <p className="flex flex-wrap items-baseline justify-between gap-x-3">
        {days && <span className="whitespace-nowrap text-sm">{days}</span>}
        {amount > 0 && <Amount value={amount} unit="so'm" className="font-bold" />}
      </p>
      <div className="flex min-h-11 flex-wrap items-center gap-x-2">
        {note && <p className="line-clamp-2 min-w-0 flex-[1_1_7rem] text-ink-2 text-sm wrap-anywhere">{note}</p>}
        {/* Its place is kept until the figures are known. */}
        <Button
          variant="link"
          size="small"
          aria-label={`Xodim ma'lumoti: ${requesterName ?? title}`}
          aria-expanded={isOpen}
          onClick={onToggle}
          className={classes('-mr-2 ml-auto gap-1', !month && 'invisible')}
        >
          Xodim ma'lumoti <ChevronDown aria-hidden className={classes('transition-transform', isOpen && 'rotate-180')} />
        </Button>
      </div>
      {isOpen && month && <MonthAttendance {...month} />}
      <TillWarning branchId={request.branch_id} amount={amount} known={request.till} />
      <fieldset
        aria-label={[title, requesterName].filter(Boolean).join(', ')}
        className={classes('mt-auto grid min-w-0 grid-cols-2 gap-2', !isSettled && 'resting')}
      >
        <Button variant="outline" size="small" disabled={isBusy} className="text-success" onClick={() => onDecide('approved')}>
          {isBusy ? '...' : 'Qabul'}
        </Button>
        <Button variant="outline" size="small" disabled={isBusy} className="text-destructive" onClick={() => onDecide('rejected')}>
          {isBusy ? '...' : 'Rad'}
        </Button>
      </fieldset>
    </li>
  )
}
