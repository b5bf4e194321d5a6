import { Banknote, Plus, Trash2 } from 'lucide-react'
import { formatUz } from '#/core/numberFormat'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { DEBT_EVENT_NAMES, formatDebtDate } from '../loans/debtHistory'
import { LoanSourceBadge } from '../loans/LoanSourceBadge'
import type { StaffLoan, StaffRepayment } from './debtQueries'
import { type EmployeeDebtGroup, isPaidByHand, type StaffDebtEvent } from './employeeDebts'

const LINES_AT_FIRST = 20

type EmployeeDebtCardProps = {
  group: EmployeeDebtGroup
  name: string
  detail: string
  /** This and the last one are missing on the user's own card, unless he may decide about it. */
  onRepay?: () => void
  onLend: () => void
  onDelete?: (loan: StaffLoan) => void
  /** For the director. */
  onDeleteRepayment?: (repayment: StaffRepayment) => void
}

export function EmployeeDebtCard({ group, name, detail, onRepay, onLend, onDelete, onDeleteRepayment }: EmployeeDebtCardProps) {
  const { visible, remaining, showMore } = useRenderLimit(group.timeline, LINES_AT_FIRST)
  const state = stateOf(group)
  function deletionOf(event: StaffDebtEvent) {
    if (event.type === 'loan') return onDelete && (() => onDelete(event.loan))
    if (event.type === 'payment' && isPaidByHand(event.payment)) return onDeleteRepayment && (() => onDeleteRepayment(event.payment))
  }
  return (
    <Card role="group" aria-label={name} className="grid gap-3">
      <div className="flex flex-wrap items-start gap-x-3 gap-y-2">
        <div className="flex min-w-0 flex-[1_1_9rem] items-center gap-3">
          <EmployeeAvatar name={name} />
          <div className="min-w-0 flex-1">
            <h3 className="wrap-anywhere">{name}</h3>
            <p className="text-ink-3 text-sm wrap-anywhere">{detail}</p>
          </div>
        </div>
        <Badge tone={state.tone}>{state.label}</Badge>
      </div>
      <dl className="record-amounts mt-0">
        <DebtFigure label="Umumiy qarz" value={group.total} />
        <DebtFigure label="To'langan" value={group.paid} className="text-success" />
        <DebtFigure label="Hozirgi qarzdorlik" value={group.remaining} className="text-warning" />
      </dl>
      <p className="flex flex-wrap gap-x-4 text-ink-3 text-sm">
        <span>Oxirgi qarz: {formatDay(group.lastLoan)}</span>
        <span>Oxirgi to'lov: {formatDay(group.lastPayment)}</span>
      </p>
      <div ref={showWholeLines} className="relative max-h-64 snap-y overflow-y-auto overscroll-contain border-y">
        <ul>
          {visible.map((event) => (
            <TimelineLine key={event.id} event={event} onDelete={deletionOf(event)} />
          ))}
        </ul>
        {remaining > 0 && (
          <div className="grid border-t py-2">
            <ShowMoreButton remaining={remaining} onClick={showMore} step={LINES_AT_FIRST} />
          </div>
        )}
      </div>
      <div className="flex flex-wrap gap-2 *:flex-1">
        {onRepay && group.loans.some((loan) => loan.qoldiq > 0) && (
          <Button variant="quiet" size="small" onClick={onRepay}>
            <Banknote aria-hidden /> To'lov kiritish
          </Button>
        )}
        <Button variant="outline" size="small" onClick={onLend}>
          <Plus aria-hidden /> Qarz berish
        </Button>
      </div>
    </Card>
  )
}

const MOST_HEIGHT = 256

/** As `ref` of the box in which a history scrolls: it ends below a line, and cuts none in half. */
function showWholeLines(box: HTMLElement | null) {
  if (!box?.firstElementChild) return
  const fit = () => {
    const ends = Array.from(box.querySelectorAll('li'), (line) => line.offsetTop + line.offsetHeight)
    box.style.maxHeight = `${(ends.findLast((end) => end < MOST_HEIGHT) ?? MOST_HEIGHT) + 2}px` // with its borders
  }
  const observer = new ResizeObserver(fit)
  observer.observe(box.firstElementChild)
  return () => observer.disconnect()
}

function stateOf({ remaining, paid }: EmployeeDebtGroup): { tone: Tone; label: string } {
  if (remaining === 0) return { tone: 'success', label: '🟢 Qarz yopilgan' }
  return paid > 0 ? { tone: 'warning', label: '🟡 Qisman yopilgan' } : { tone: 'destructive', label: '🔴 Qarzdor' }
}

const formatDay = (date: string) => (date ? formatDebtDate(date).slice(0, 10) : '—')

function DebtFigure({ label, value, className }: { label: string; value: number; className?: string }) {
  return (
    <div>
      <dt>{label}</dt>
      <dd className={classes('amount font-bold', className)}>{formatUz(value)}</dd>
    </div>
  )
}

function TimelineLine({ event, onDelete }: { event: StaffDebtEvent; onDelete?: () => void }) {
  const isPayment = event.type === 'payment'
  return (
    <li className="flex snap-start items-center gap-2 border-t py-2 first:border-t-0">
      <div className="min-w-0 flex-1">
        <p className="flex flex-wrap items-center gap-x-2">
          <span className={classes('amount font-semibold', isPayment ? 'text-success' : 'text-destructive')}>
            {isPayment ? '−' : '+'}
            {formatUz(event.amount)}
          </span>
          <span className="text-ink-3 text-sm">{formatDebtDate(event.date)}</span>
        </p>
        <p className="flex flex-wrap items-center gap-x-2 text-ink-2 text-sm wrap-anywhere">
          {!isPayment && <LoanSourceBadge loan={event.loan} />}
          {event.note || DEBT_EVENT_NAMES[event.type]}
        </p>
      </div>
      {onDelete && (
        <Button
          variant="link"
          size="icon"
          aria-label={`O'chirish: ${isPayment ? '−' : ''}${formatUz(event.amount)}`}
          className="text-ink-3"
          onClick={onDelete}
        >
          <Trash2 aria-hidden />
        </Button>
      )}
    </li>
  )
}
