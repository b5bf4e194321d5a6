import type { DayKey } from '#/core/days'
import { classes } from '#/core/ui/classes'
import { type BoardCycle, cycleDays } from '../salaryBoard'

type StripCycle = Pick<BoardCycle, 'start' | 'end' | 'worked_days' | 'paid_days'>

const PAID = 'bg-success'
const WORKED = 'bg-primary/30 inset-ring inset-ring-primary'
const IDLE = 'bg-ink/15'

/** The days of a cycle in one line: paid, worked, or neither. Screen readers get the figures beside it. */
export function CycleDayStrip({ cycle, today }: { cycle: StripCycle; today: DayKey }) {
  const paid = new Set(cycle.paid_days)
  const worked = new Set(cycle.worked_days)
  const lookOf = (day: DayKey) => {
    if (paid.has(day)) return PAID
    if (worked.has(day)) return WORKED
    return day > today ? 'bg-ink/5' : IDLE
  }
  return (
    <span aria-hidden className="flex gap-0.5">
      {cycleDays(cycle).map((day) => (
        <span
          key={day}
          title={day}
          className={classes('h-3 min-w-0 flex-1 rounded-[3px]', lookOf(day), day === today && 'outline-2 outline-ink')}
        />
      ))}
    </span>
  )
}

const KEYS = [
  [PAID, "To'langan kun"],
  [WORKED, 'Ishlagan'],
  [IDLE, "Kelmagan / ma'lumot yo'q"],
] as const

export function CycleDayLegend() {
  return (
    <ul className="flex flex-wrap gap-x-4 gap-y-1 text-ink-3 text-xs">
      {KEYS.map(([look, label]) => (
        <li key={label} className="flex items-center gap-1.5">
          <span aria-hidden className={classes('size-3 rounded-[3px]', look)} />
          {label}
        </li>
      ))}
    </ul>
  )
}
