import type { UseQueryResult } from '@tanstack/react-query'
import { clockTime, formatDateDmy } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import { type AttendanceDayGroup, dayGroupLabels, formatWorkedMs, groupSessionsByUserDay, sessionElapsedMs } from '../attendanceStatus'
import type { OwnBranch } from '../ownBranch'
import { useMinuteClock } from '../useMinuteClock'
import { AttendanceRowBadges } from './AttendanceRowBadges'
import type { HistorySession } from './attendanceQueries'

type Day = AttendanceDayGroup<HistorySession> & { id: string }

const HOUR_MS = 3600_000
const cameAt = ({ first }: Day) => clockTime(first.keldim_vaqt)
const wentAt = ({ open, last }: Day) => (open || !last.ketdim_vaqt ? '—' : clockTime(last.ketdim_vaqt))
const listSessions = ({ sessions }: Day) =>
  sessions.map(({ keldim_vaqt, ketdim_vaqt }) => `${clockTime(keldim_vaqt)}–${ketdim_vaqt ? clockTime(ketdim_vaqt) : '...'}`).join(', ')

/** The hours of a day. Only these go on with the clock, not the whole list. The table marks a day that was unusually short or long. */
function WorkedTime({ day, isMarked }: { day: Day; isMarked?: boolean }) {
  const now = useMinuteClock()
  const worked = day.open ? day.sessions.reduce((sum, session) => sum + sessionElapsedMs(session, now), 0) : day.totalMs
  const isShort = !day.open && worked > 0 && worked < 8 * HOUR_MS
  return (
    <>
      {formatWorkedMs(worked)}
      {isMarked && isShort && <span className="text-destructive"> (Kam)</span>}
      {isMarked && worked > 9 * HOUR_MS && <span className="text-success"> (Overtime)</span>}
    </>
  )
}

function DayBadges({ day, branch }: { day: Day; branch?: OwnBranch }) {
  const { first, last } = dayGroupLabels(day, branch?.work_start, branch?.work_end)
  const isLate = first.label === 'Kechikdi'
  const isTold = isLate && ['Kechikdi', 'Tugallandi'].includes(last.label)
  return (
    <span className="flex flex-wrap gap-1.5">
      {isLate && <Badge tone="destructive">Kechikdi</Badge>}
      {!isTold && <Badge tone={last.tone}>{last.label}</Badge>}
      {day.sessions.length > 1 && <Badge>{day.sessions.length} seans</Badge>}
      <AttendanceRowBadges row={day.last} />
    </span>
  )
}

type AttendanceHistoryProps = { query: UseQueryResult<HistorySession[]>; branch?: OwnBranch; showsNames: boolean }

/** Who came and went on which day. */
export function AttendanceHistory({ query, branch, showsNames }: AttendanceHistoryProps) {
  // Open sessions are counted where they are shown.
  const days = query.data && groupSessionsByUserDay(query.data, 0).map((group): Day => ({ ...group, id: group.key }))
  const columns: Column<Day>[] = [
    { label: 'Xodim', value: ({ first }) => first.profiles?.ism ?? '—' },
    { label: 'Sana', value: ({ first }) => formatDateDmy(first.keldim_vaqt) },
    { label: 'Keldi', value: cameAt },
    { label: 'Ketdi', value: wentAt },
    {
      label: 'Ish soati',
      value: (day) => (
        <>
          <WorkedTime day={day} isMarked />
          {day.sessions.length > 1 && <span className="block text-ink-3 text-xs">{listSessions(day)}</span>}
        </>
      ),
    },
    { label: 'Status', value: (day) => <DayBadges day={day} branch={branch} /> },
  ]
  return (
    <Records
      title="Davomat tarixi"
      query={query}
      rows={days}
      columns={columns}
      card={(day) => <DayCard day={day} branch={branch} showsName={showsNames} />}
    />
  )
}

function DayCard({ day, branch, showsName }: { day: Day; branch?: OwnBranch; showsName: boolean }) {
  const date = formatDateDmy(day.first.keldim_vaqt)
  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <p>
          <span className="block font-semibold">{showsName ? (day.first.profiles?.ism ?? '—') : date}</span>
          {showsName && <span className="block text-ink-3 text-sm">{date}</span>}
        </p>
        <DayBadges day={day} branch={branch} />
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
