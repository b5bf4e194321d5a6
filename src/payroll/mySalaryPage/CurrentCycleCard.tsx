import { countDays, workDaysOf } from '#/attendance/workDays'
import type { WorkTerms } from '#/attendance/workTerms'
import { formatDateDmy } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { AmountRow } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { cycleLabel } from '../salaryBoard'
import { CycleBadge } from './CycleBadge'
import { cycleProgress, type MyCycleView } from './mySalary'

type CurrentCycleCardProps = { cycle: MyCycleView; terms: WorkTerms; now: Date }

/** How far the running cycle has come, what it has earned, and what is still to be paid. */
export function CurrentCycleCard({ cycle, terms, now }: CurrentCycleCardProps) {
  const { elapsed, earned } = cycleProgress(cycle, tashkentDate(now))
  const missed = countDays(workDaysOf(cycle.sessions, { from: cycle.start, to: cycle.end }, terms, now), 'absent')
  return (
    <Card className="grid gap-3">
      <div className="flex items-start gap-3">
        <div className="min-w-0 flex-1">
          <h2>{cycle.kind === 'month' ? `Joriy oy: ${cycleLabel(cycle)}` : `Joriy davr #${cycle.cycle_no}`}</h2>
          <p className="text-ink-3 text-sm">
            {formatDateDmy(cycle.start)} — {formatDateDmy(cycle.end)}
          </p>
        </div>
        <CycleBadge status={cycle.status} />
      </div>
      <div>
        <p className="mb-1.5 flex justify-between text-sm">
          <span className="text-ink-3">O'tgan kunlar</span>
          <span className="font-semibold">
            {elapsed}/{cycle.len}
          </span>
        </p>
        <ProgressBar percent={(elapsed / cycle.len) * 100} />
      </div>
      <div className="grid grid-cols-2 gap-2">
        <CountedTile label="Ishlagan kunlar" value={cycle.worked} />
        <CountedTile label="Kelmagan kunlar" value={missed} className="text-destructive" />
      </div>
      <div className="tone-primary rounded-field p-3">
        <p className="flex flex-wrap items-center justify-between gap-2 text-sm">
          Shu paytgacha ishlab topilgan <Badge className="bg-surface">taxminiy</Badge>
        </p>
        <CountedFigure value={earned} unit="so'm" />
        <p className="text-xs">
          baza × {elapsed} / {cycle.len}
        </p>
      </div>
      <dl>
        <CountedRow label="Baza maosh" value={cycle.base} />
        <CountedRow label="Jarima" value={cycle.jarima} sign={cycle.jarima > 0 ? '−' : ''} />
        <CountedRow label="To'langan (avans + oylik)" value={cycle.paid} />
        {cycle.ushlanma > 0 && <CountedRow label={<span className="pl-3">shundan qarzga ushlangan</span>} value={cycle.ushlanma} />}
        {cycle.bonus > 0 && <CountedRow label="Bonus (alohida berilgan)" value={cycle.bonus} sign="+" />}
        <CountedRow label="Qoldiq (olinishi kerak)" value={cycle.remaining} total />
      </dl>
    </Card>
  )
}

/** Every new amount counts up from nothing. */
const useCounted = (value: number) => useAnimatedNumber(Math.round(value), { durationMs: 900, restarts: true })

function CountedFigure({ value, unit }: { value: number; unit: string }) {
  return <Figure value={useCounted(value)} unit={unit} />
}

function CountedRow(props: Parameters<typeof AmountRow>[0]) {
  return <AmountRow {...props} value={useCounted(props.value)} unit="so'm" />
}

function CountedTile({ label, value, className }: { label: string; value: number; className?: string }) {
  return (
    <div className="rounded-field bg-sunken p-3">
      <p className="text-ink-3 text-sm">{label}</p>
      <p className={classes('font-bold text-xl', className)}>{useCounted(value)}</p>
    </div>
  )
}
