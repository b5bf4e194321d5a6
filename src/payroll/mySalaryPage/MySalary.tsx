import type { ReactNode } from 'react'
import { formatDateDmy } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { OldFigures } from '#/core/ui/OldFigures'
import { Records } from '#/core/ui/Records'
import { useClock } from '#/core/useClock'
import { EarlierWages } from '../EarlierWages'
import { cycleLabel } from '../salaryBoard'
import { CurrentCycleCard } from './CurrentCycleCard'
import { CycleBadge } from './CycleBadge'
import { CycleCalendar } from './CycleCalendar'
import { findCurrentCycle, type MyCycleView, sessionsByDay, viewCycles } from './mySalary'
import type { SalaryRead } from './mySalaryQueries'

/** What stands below the title once everything has been read. */
export function MySalary({ userId, ...read }: SalaryRead & { userId: string }) {
  const now = new Date(useClock())
  const today = tashkentDate(now)
  const days = sessionsByDay(read.sessions)
  const cycles = viewCycles(read, days, today)
  const current = findCurrentCycle(cycles, today)
  if (!current) {
    return (
      <Card>
        <EmptyState title="Hali davr yo'q. Ishga kirgan sanangiz kiritilmagan bo'lishi mumkin — rahbaringizga murojaat qiling." />
      </Card>
    )
  }
  return (
    <>
      <OldFigures />
      <EarlierWages amount={sumMoney(cycles.filter(({ isOwed }) => isOwed).map(({ remaining }) => remaining))} />
      <CurrentCycleCard cycle={current} terms={read.terms} now={now} />
      <CycleCalendar cycles={cycles} current={current} days={days} terms={read.terms} now={now} userId={userId} />
      <Records
        title="To'lovlar tarixi"
        rows={read.payments}
        first={10}
        empty="To'lovlar yo'q"
        card={(payment) => (
          <Line
            title={fmtSom(payment.jami_maosh || payment.paid_amount)}
            detail={`${formatDateDmy(tashkentDate(payment.created_at))} ${tashkentTime(payment.created_at)}`}
            end={<Badge>{payment.payment_type === 'avans' ? 'Avans' : 'Oylik'}</Badge>}
          />
        )}
      />
      <Records
        title="Davrlar tarixi"
        rows={cycles}
        first={10}
        card={(cycle) => (
          <Line
            title={nameCycle(cycle)}
            detail={
              <>
                {cycle.worked} kun ishlagan · <span className="amount">{fmtSom(cycle.paid)}</span> to'langan
              </>
            }
            end={<CycleBadge status={cycle.status} />}
          />
        )}
      />
    </>
  )
}

const nameCycle = (cycle: MyCycleView): string =>
  cycle.kind === 'month' ? cycleLabel(cycle) : `#${cycle.cycle_no} · ${formatDateDmy(cycle.start)} — ${formatDateDmy(cycle.end)}`

function Line({ title, detail, end }: { title: string; detail: ReactNode; end: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-1">
      <div className="min-w-0 flex-[1_1_12ch]">
        <p className="font-semibold">{title}</p>
        <p className="text-ink-3 text-sm">{detail}</p>
      </div>
      {end}
    </div>
  )
}
