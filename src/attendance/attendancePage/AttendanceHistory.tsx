import type { UseQueryResult } from '@tanstack/react-query'
import { formatDateDmy } from '#/core/days'
import { tashkentTime } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { type AttendanceDayGroup, attendanceStatusLabel, groupSessionsByUserDay, isLateDay } from '../attendanceStatus'
import { useMinuteClock } from '../useMinuteClock'
import { formatHoursMinutes, workedMinutes } from '../workHours'
import { AttendanceRowBadges } from './AttendanceRowBadges'
import type { HistorySession } from './attendanceQueries'

type Day = AttendanceDayGroup<HistorySession> & { id: string }

const cameAt = ({ first }: Day) => tashkentTime(first.keldim_vaqt)
const wentAt = ({ open, last }: Day) => (open || !last.ketdim_vaqt ? '—' : tashkentTime(last.ketdim_vaqt))
const listSessions = ({ sessions }: Day) =>
  sessions
    .map(({ keldim_vaqt, ketdim_vaqt }) => `${tashkentTime(keldim_vaqt)}–${ketdim_vaqt ? tashkentTime(ketdim_vaqt) : '...'}`)
    .join(', ')

/** The hours of a day. Only these go on with the clock, not the whole list. Phones have no room for the mark of a short or long day. */
function WorkedTime({ day }: { day: Day }) {
  const now = useMinuteClock()
  const minutes = day.open ? workedMinutes(day.sessions, new Date(now)) : day.minutes
  const isShort = !day.open && minutes > 0 && minutes < 8 * 60
  return (
    <>
      {formatHoursMinutes(minutes)}
      {isShort && <span className="text-destructive max-md:hidden"> (Kam)</span>}
      {minutes > 9 * 60 && <span className="text-success max-md:hidden"> (Overtime)</span>}
    </>
  )
}

function DayBadges({ day }: { day: Day }) {
  const isLate = isLateDay(day)
  const last = attendanceStatusLabel(day.last, day.sessions.length > 1, day.last.terms)
  const isTold = isLate && last.label === 'Kechikdi'
  return (
    <span className="flex flex-wrap gap-1.5">
      {isLate && <Badge tone="destructive">Kechikdi</Badge>}
      {!isTold && <Badge tone={last.tone}>{last.label}</Badge>}
      {day.sessions.length > 1 && <Badge>{day.sessions.length} seans</Badge>}
      <AttendanceRowBadges row={day.last} />
    </span>
  )
}

type AttendanceHistoryProps = { query: UseQueryResult<HistorySession[]>; showsNames: boolean }

/** Who came and went on which day. */
export function AttendanceHistory({ query, showsNames }: AttendanceHistoryProps) {
  // Open sessions are counted where they are shown.
  const days = query.data && groupSessionsByUserDay(query.data, new Date(0)).map((group): Day => ({ ...group, id: group.key }))
  const columns: Column<Day>[] = [
    { label: 'Xodim', value: ({ first }) => first.profiles?.ism ?? '—' },
    { label: 'Sana', value: ({ day }) => formatDateDmy(day) },
    { label: 'Keldi', value: cameAt },
    { label: 'Ketdi', value: wentAt },
    {
      label: 'Ish soati',
      value: (day) => (
        <>
          <WorkedTime day={day} />
          {day.sessions.length > 1 && <span className="block text-ink-3 text-xs">{listSessions(day)}</span>}
        </>
      ),
    },
    { label: 'Status', value: (day) => <DayBadges day={day} /> },
  ]
  return (
    <Records
      title="Davomat tarixi"
      query={query}
      rows={days}
      columns={columns}
      card={(day) => <DayCard day={day} showsName={showsNames} />}
    />
  )
}

function DayCard({ day, showsName }: { day: Day; showsName: boolean }) {
  const date = formatDateDmy(day.day)
  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <p>
          <span className="block font-semibold">{showsName ? (day.first.profiles?.ism ?? '—') : date}</span>
          {showsName && <span className="block text-ink-3 text-sm">{date}</span>}
        </p>
        <DayBadges day={day} />
      </div>
      <dl className="record-amounts">
        <div>
          <dt>Keldi</dt>
          <dd>{cameAt(day)}</dd>
        </div>
        <div>
          <dt>Ketdi</dt>
          <dd>{wentAt(day)}</dd>
        </div>
        <div>
          <dt>Ish soati</dt>
          <dd>
            <WorkedTime day={day} />
          </dd>
        </div>
      </dl>
      {day.sessions.length > 1 && <p className="text-ink-3 text-sm">Seanslar: {listSessions(day)}</p>}
    </div>
  )
}
