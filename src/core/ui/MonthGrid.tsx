import { ChevronLeft, ChevronRight } from 'lucide-react'
import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { DayKey } from '#/core/days'
import { useToday } from '#/core/useToday'
import type { Tone } from './Badge'
import { Button } from './Button'
import { MONTH_NAMES_WITH_Y, WEEKDAY_LETTERS } from './calendarNames'
import { classes } from './classes'
import { fitAmounts } from './fitAmounts'
import { Spinner } from './Spinner'
import { addMonths, daysOfMonth, isLater, type YearMonth } from './yearMonth'

export type MonthDay = {
  /** A short amount or a sign below the number. */
  text?: string
  tone?: Tone
  /** What the tone says, for screen readers. */
  state?: string
  /** Given for a day that can be chosen; a chosen one carries a ring. */
  isChosen?: boolean
}

type MonthGridProps = {
  month: YearMonth
  /** Adds the month's name, between arrows to its neighbours. */
  onMonthChange?: (month: YearMonth) => void
  /** The arrows lead no further. */
  lastMonth?: YearMonth
  /** A day without an answer stays empty. It cannot be tapped, and neither can one after today. */
  getDay: (day: DayKey) => MonthDay | undefined
  onDayClick?: (day: DayKey) => void
  legend?: readonly { tone: Tone; label: string }[]
  isLoading?: boolean
  /** Takes the place of the days: why they cannot be shown. */
  failure?: ReactNode
}

/** A month of days, each with a short amount and the colour of its state. */
export function MonthGrid({ month, onMonthChange, lastMonth, failure, ...days }: MonthGridProps) {
  return (
    <div className="grid gap-2">
      {onMonthChange && <MonthHeader month={month} lastMonth={lastMonth} onChange={onMonthChange} />}
      {failure ?? <Days month={month} {...days} />}
    </div>
  )
}

type DaysProps = Pick<MonthGridProps, 'month' | 'getDay' | 'onDayClick' | 'legend' | 'isLoading'>

function Days({ month, getDay, onDayClick, legend, isLoading }: DaysProps) {
  const { empty, days } = daysOfMonth(month)
  const today = useToday()
  const grid = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const adapt = () => grid.current && fitAmounts(grid.current)
    adapt()
    window.addEventListener('resize', adapt)
    return () => window.removeEventListener('resize', adapt)
  })
  return (
    <>
      <div ref={grid} className="relative grid auto-rows-fr grid-cols-7 grid-rows-[auto] gap-1 text-center" aria-busy={isLoading}>
        {[1, 2, 3, 4, 5, 6, 0].map((weekday) => (
          <span key={weekday} aria-hidden className="text-ink-3 text-xs/5">
            {WEEKDAY_LETTERS[weekday]}
          </span>
        ))}
        {empty > 0 && <span aria-hidden style={{ gridColumn: `span ${empty}` }} />}
        {days.map((day) => (
          <DayCell key={day} day={day} today={today} info={getDay(day)} onClick={onDayClick} />
        ))}
        {isLoading && (
          <span className="absolute inset-0 grid place-items-center bg-surface/60">
            <Spinner label="Yuklanmoqda" />
          </span>
        )}
      </div>
      {legend && (
        <ul className="flex flex-wrap gap-x-3.5 gap-y-0.5 text-ink-2 text-xs">
          {legend.map(({ tone, label }) => (
            <li key={label} className="flex items-center gap-1.5">
              <span aria-hidden className={`size-2 rounded-full bg-current! tone-${tone}`} />
              {label}
            </li>
          ))}
        </ul>
      )}
    </>
  )
}

type MonthHeaderProps = { month: YearMonth; lastMonth?: YearMonth; onChange: (month: YearMonth) => void }

function MonthHeader({ month, lastMonth, onChange }: MonthHeaderProps) {
  const next = addMonths(month, 1)
  return (
    <div className="flex items-center justify-between">
      <Button variant="link" size="icon" aria-label="Oldingi oy" onClick={() => onChange(addMonths(month, -1))}>
        <ChevronLeft aria-hidden />
      </Button>
      <h3 aria-live="polite" className="text-lg">
        {MONTH_NAMES_WITH_Y[month.month]} {month.year}
      </h3>
      <Button
        variant="link"
        size="icon"
        aria-label="Keyingi oy"
        disabled={lastMonth && isLater(next, lastMonth)}
        onClick={() => onChange(next)}
      >
        <ChevronRight aria-hidden />
      </Button>
    </div>
  )
}

type DayCellProps = { day: DayKey; today: DayKey; info?: MonthDay; onClick?: (day: DayKey) => void }

function DayCell({ day, today, info, onClick }: DayCellProps) {
  const isToday = day === today
  return (
    <button
      type="button"
      aria-pressed={info?.isChosen}
      aria-current={isToday ? 'date' : undefined}
      disabled={!info || !onClick || day > today}
      onClick={() => onClick?.(day)}
      className={classes(
        'flex min-h-11.5 min-w-0 flex-col items-center justify-center rounded-field py-1 leading-tight',
        info?.tone && `tone-${info.tone}`,
        day > today && 'opacity-50',
        isToday && 'inset-ring inset-ring-ink-3',
        info?.isChosen && 'ring-2 ring-primary',
      )}
    >
      <span className="sr-only">{info?.state ? `${day} ${info.state}` : day}</span>
      <span aria-hidden className={classes('text-ink-2 text-sm', isToday && 'font-bold text-ink')}>
        {Number(day.slice(-2))}
      </span>
      {info?.text && (
        <span
          data-amount
          aria-hidden
          className="max-w-[calc(100%-4px)] whitespace-nowrap font-semibold text-[length:var(--amount-size,11px)] tracking-tight data-stacked:whitespace-normal data-stacked:[word-spacing:100vw]"
        >
          {info.text}
        </span>
      )}
    </button>
  )
}
