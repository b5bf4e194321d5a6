import { Badge, type Tone } from '#/core/ui/Badge'
import { EntryRow } from '#/core/ui/EntryRow'
import { Records } from '#/core/ui/Records'
import { RowFigures, RowLabels } from '#/core/ui/RowFigures'
import type { Column } from '#/core/ui/recordColumns'
import { HeartbeatChip, SignalStatusChip } from '../control/SignalStatusChip'
import { formatHoursMinutes } from '../workHours'
import { ABSENCES } from '../workTerms'
import type { StaffMonitorRow } from './staffMonitor'

/** The ways in which a session ends that nobody ended by "Ketdim". */
const CLOSED_BY_SYSTEM: ReadonlyMap<string, [text: string, tone: Tone]> = new Map([
  ['auto_checkout', ['Auto', 'warning']],
  ['auto_closed_no_signal', ['Signal yo‘q · yopildi', 'destructive']],
  ['auto_closed_outside', ['Tashqarida · yopildi', 'destructive']],
  ['auto_closed_day_end', ['Kun yakuni', 'neutral']],
  ['shift_rollover', ['Smena davomi', 'primary']],
  ['gps_error', ['GPS xato', 'warning']],
  ['offline', ['Offline', 'neutral']],
])

function AttendanceStatusBadge({ attendance_status, late_minutes }: StaffMonitorRow) {
  if (attendance_status === 'kelgan') return <Badge tone="success">✅ Kelgan</Badge>
  if (attendance_status === 'kelmadi') return <Badge tone="destructive">❌ Kelmadi</Badge>
  if (attendance_status === 'kech_qoldi') return <Badge tone="warning">⚠️ {late_minutes} daq. kech</Badge>
  const { label, tone } = ABSENCES[attendance_status]
  return <Badge tone={tone}>{label}</Badge>
}

function SessionCloseBadge({ status }: { status: string }) {
  const [text, tone] = CLOSED_BY_SYSTEM.get(status) ?? []
  return text && <Badge tone={tone}>{text}</Badge>
}

const ReportStatusBadge = ({ report_status, owes_report }: StaffMonitorRow) =>
  report_status === 'yopdi' ? (
    <Badge tone="success">✅ Yopdi</Badge>
  ) : (
    <Badge tone={owes_report ? 'destructive' : 'neutral'}>❌ Yopmadi</Badge>
  )

function DayBadges({ row }: { row: StaffMonitorRow }) {
  return (
    <>
      <AttendanceStatusBadge {...row} />
      <SessionCloseBadge status={row.status} />
      {row.open_session && (
        <>
          <SignalStatusChip s={row.open_session} detailed />
          <HeartbeatChip s={row.open_session} />
        </>
      )}
      {row.needs_review && <Badge tone="warning">Ko‘rib chiqish kerak</Badge>}
    </>
  )
}

const workedTime = ({ work_minutes }: StaffMonitorRow) => (work_minutes > 0 ? formatHoursMinutes(work_minutes) : '—')

const COLUMNS: Column<StaffMonitorRow>[] = [
  { label: 'Xodim', value: ({ ism }) => ism },
  { label: 'Filial', value: ({ branch_nom }) => branch_nom },
  {
    label: 'Davomat',
    value: (row) => (
      <span className={`flex flex-wrap gap-1.5 ${QUIET_WHEN_WELL}`}>
        <DayBadges row={row} />
      </span>
    ),
  },
  { label: 'Kelgan', value: ({ arrival_time }) => arrival_time ?? '—' },
  { label: 'Ketgan', value: ({ ketdim_time }) => ketdim_time ?? '—' },
  {
    label: 'Ish soati',
    value: (row) => (
      <span className="flex flex-wrap items-center gap-1.5">
        {workedTime(row)}
        {row.is_suspicious && <Badge tone="destructive">Haqiqiy emas</Badge>}
      </span>
    ),
  },
  { label: 'Hisob', value: (row) => <ReportStatusBadge {...row} /> },
]

export function StaffStatusList({ rows, onClear }: { rows: StaffMonitorRow[]; onClear?: () => void }) {
  return (
    <Records
      title="Xodimlar holati"
      rows={rows}
      columns={COLUMNS}
      head={<RowLabels labels={['Kelgan', 'Ketgan', 'Ish soati']} columns={FIGURES} />}
      card={(row) => <StaffCard row={row} />}
      empty="Xodimlar topilmadi"
      onClear={onClear}
    />
  )
}

/** Only what is bad or unclear has a fill. */
const QUIET_WHEN_WELL = '[&>:is(.tone-success,.tone-neutral)]:bg-transparent [&>:is(.tone-success,.tone-neutral)]:px-0'

const FIGURES = 'grid-cols-3 *:last:text-right'

function StaffCard({ row }: { row: StaffMonitorRow }) {
  return (
    <EntryRow
      name={row.ism}
      mark={<span className="text-ink-3 text-sm">{row.branch_nom}</span>}
      detail={
        <span className={`badge-row flex flex-wrap items-center gap-x-2 gap-y-1 ${QUIET_WHEN_WELL}`}>
          <DayBadges row={row} />
          <ReportStatusBadge {...row} />
          {row.is_suspicious && <Badge tone="destructive">Haqiqiy emas</Badge>}
        </span>
      }
    >
      <RowFigures
        columns={FIGURES}
        figures={[
          { label: 'Kelgan', value: row.arrival_time ?? '—' },
          { label: 'Ketgan', value: row.ketdim_time ?? '—' },
          { label: 'Ish soati', value: workedTime(row) },
        ]}
      />
    </EntryRow>
  )
}
