import { useState } from 'react'
import { type WorkDay, workDaysOf } from '#/attendance/workDays'
import { formatHoursMinutes, workedMinutes } from '#/attendance/workHours'
import type { WorkTerms } from '#/attendance/workTerms'
import { addDays, type DayKey, dayAndMonth, formatDateDmy } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { FilterChips } from '#/core/ui/FilterChips'
import { cycleLabel } from '../salaryBoard'
import { AttendanceDayDialog } from './AttendanceDayDialog'
import type { MyCycleView, OwnSession } from './mySalary'

const WORKED = { label: 'Ishlagan', tone: 'tone-primary' }
const AHEAD = { label: 'Kelajak', tone: 'tone-neutral' }
const STATES: Record<WorkDay['state'], typeof WORKED> = {
  worked: WORKED,
  late: WORKED,
  absent: { label: 'Kelmagan', tone: 'tone-destructive' },
  leave: { label: "Ta'tilda", tone: 'tone-violet' },
  rest: { label: 'Dam olish', tone: 'border text-ink-2' },
  before: { label: 'Qayd etilmagan', tone: 'border border-dashed text-ink-3' },
  future: AHEAD,
}

type CycleCalendarProps = {
  cycles: readonly MyCycleView[]
  /** Shown until another one is chosen. */
  current: MyCycleView
  days: ReadonlyMap<DayKey, OwnSession[]>
  terms: WorkTerms
  now: Date
  userId: string
}

/** The days of one cycle: on which of them the employee came, and how long he stayed. */
export function CycleCalendar({ cycles, current, days, terms, now, userId }: CycleCalendarProps) {
  const [chosenId, setChosenId] = useState<string>()
  const [openDate, setOpenDate] = useState<DayKey>()
  const chosen = cycles.find(({ id }) => id === chosenId) ?? current
  const workDays = workDaysOf(chosen.sessions, { from: chosen.start, to: chosen.end }, terms, now)
  const stateOf = new Map(workDays.map(({ date, state }) => [date, state]))
  const minutes = workedMinutes(chosen.sessions, now)

  return (
    <Card className="grid gap-3">
      <h2>Davr kalendari</h2>
      <FilterChips
        label="Davr"
        value={chosen.id}
        onChange={setChosenId}
        options={cycles.map((cycle) => ({
          value: cycle.id,
          label: cycle.kind === 'month' ? cycleLabel(cycle) : `#${cycle.cycle_no} · ${dayAndMonth(cycle.start)}`,
        }))}
      />
      <div className="grid grid-cols-6 gap-1.5">
        {Array.from({ length: chosen.len }, (_, index) => addDays(chosen.start, index)).map((date) => (
          <DayCell
            key={date}
            date={date}
            isToday={date === tashkentDate(now)}
            state={STATES[stateOf.get(date) ?? 'future']}
            sessions={days.get(date)}
            onOpen={() => setOpenDate(date)}
          />
        ))}
      </div>
      <ul className="flex flex-wrap gap-x-3.5 gap-y-0.5 text-ink-2 text-xs">
        {[...new Set(Object.values(STATES))].map(({ label, tone }) => (
          <li key={label} className="flex items-center gap-1.5">
            <span aria-hidden className={`size-3 rounded-sm border border-current ${tone}`} />
            {label}
          </li>
        ))}
      </ul>
      <dl className="record-amounts mt-0">
        <div>
          <dt>Jami soat</dt>
          <dd className="font-bold">{formatHoursMinutes(minutes)}</dd>
        </div>
        <div>
          <dt>O'rtacha kunlik</dt>
          <dd className="font-bold">{formatHoursMinutes(chosen.worked > 0 ? minutes / chosen.worked : 0)}</dd>
        </div>
      </dl>
      <AttendanceDayDialog
        sessions={days.get(openDate ?? '')}
        terms={terms}
        now={now}
        userId={userId}
        onClose={() => setOpenDate(undefined)}
      />
    </Card>
  )
}

type DayCellProps = { date: DayKey; isToday: boolean; state: typeof WORKED; sessions: OwnSession[] | undefined; onOpen: () => void }

function DayCell({ date, isToday, state, sessions, onOpen }: DayCellProps) {
  return (
    <button
      type="button"
      aria-current={isToday ? 'date' : undefined}
      disabled={!sessions}
      onClick={onOpen}
      className={classes(
        'flex min-h-11.5 min-w-0 flex-col items-center justify-center rounded-field font-semibold text-sm leading-tight',
        state.tone,
        isToday && 'ring-2 ring-ink-3',
      )}
    >
      <span className="sr-only">
        {formatDateDmy(date)} {state.label}
      </span>
      <span aria-hidden>{Number(date.slice(-2))}</span>
      {sessions?.some(({ ketdim_vaqt }) => !ketdim_vaqt) && (
        <span aria-hidden className="text-[11px]">
          ishda
        </span>
      )}
    </button>
  )
}
