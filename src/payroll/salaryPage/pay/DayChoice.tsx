import type { DayKey } from '#/core/days'
import { formatDateDmy } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { cycleDays, type RatedCycle } from '../../salaryBoard'
import { priceOfDays } from './payRules'

type DayChoiceProps = { cycle: RatedCycle; today: DayKey; chosen: readonly DayKey[]; onChange: (days: DayKey[]) => void }

export const listUnpaidWork = ({ worked_days, paid_days }: RatedCycle): DayKey[] => worked_days.filter((day) => !paid_days.includes(day))

/** Which days of the cycle are paid now. */
export function DayChoice({ cycle, today, chosen, onChange }: DayChoiceProps) {
  const { dayRate, length } = cycle.st
  const days = cycleDays(cycle)
  const untilToday = days.filter((day) => day <= today && !cycle.paid_days.includes(day))
  const toggle = (day: DayKey) => onChange(chosen.includes(day) ? chosen.filter((other) => other !== day) : [...chosen, day])
  return (
    <div className="grid gap-3">
      <div className="grid grid-cols-7 gap-1">
        {days.map((day) => {
          const isPaid = cycle.paid_days.includes(day)
          const isChosen = chosen.includes(day)
          return (
            <button
              key={day}
              type="button"
              aria-label={formatDateDmy(day)}
              aria-pressed={isChosen}
              aria-current={day === today ? 'date' : undefined}
              disabled={isPaid}
              onClick={() => toggle(day)}
              className={classes(
                'relative grid h-11 place-items-center rounded-field font-semibold text-sm',
                isPaid ? 'tone-success' : isChosen ? 'bg-primary text-white' : 'tone-neutral',
                day === today && 'ring-2 ring-ink-3',
              )}
            >
              {day.slice(-2)}
              {!isPaid && cycle.worked_days.includes(day) && (
                <span aria-hidden className={classes('absolute bottom-1 size-1.5 rounded-full', isChosen ? 'bg-white' : 'bg-primary')} />
              )}
            </button>
          )
        })}
      </div>
      <p>
        {chosen.length} kun × {formatUz(Math.round(dayRate))} = <b className="amount">{formatUz(priceOfDays(dayRate, chosen.length))}</b>
      </p>
      <div className="flex gap-2 *:flex-1">
        <Button variant="quiet" size="small" onClick={() => onChange(listUnpaidWork(cycle))}>
          Ishlaganlar
        </Button>
        <Button variant="quiet" size="small" onClick={() => onChange(untilToday)}>
          Bugungacha
        </Button>
        <Button variant="outline" size="small" onClick={() => onChange([])}>
          Tozalash
        </Button>
      </div>
      <p className="text-ink-3 text-sm">Yashil — avval to'langan kunlar. Nuqta — davomat bo'yicha ishlagan kun. Kunlik: baza ÷ {length}.</p>
    </div>
  )
}
