/*
 * Joins the staff of a branch with the sessions of the period and lists each person with arrival,
 * departure and state. Rows and sessions come from the same query, while the staff, with the
 * reason for an absence, is worked out by the caller. The table columns and the card for phones
 * share the same badge and the same way to write a time.
 */
import type { UseQueryResult } from '@tanstack/react-query'
import { ABSENCES } from '#/attendance/workTerms'
import { clockTime } from '#/core/days'
import { roleLabel } from '#/core/session/roles'
import { Badge } from '#/core/ui/Badge'
import { Records } from '#/core/ui/Records'
import type { Column } from '#/core/ui/recordColumns'
import type { BranchPeriod, BranchStaff } from './managerQueries'

/**
 * No `session` means that none was found in the period.
 */
type Person = BranchStaff[number] & { id: string; session?: BranchPeriod['attendance'][number] }

/**
 * With `||` an empty text becomes a dash too, not only a missing one.
 */
const clock = (moment: string | null | undefined) => clockTime(moment) || '—'
function presence({ session, absence }: Person) {
  // The session is asked for first because `absence` is filled in for everybody, also for those
  // who came.
  const { label, tone } = session ? ({ label: 'Keldi', tone: 'success' } as const) : ABSENCES[absence]
  return (
    <Badge tone={tone} className="shrink-0">
      {label}
    </Badge>
  )
}

const COLUMNS: Column<Person>[] = [
  { label: 'Xodim', value: ({ ism }) => ism },
  { label: 'Lavozim', value: ({ role }) => roleLabel(role) },
  { label: 'Keldi', value: ({ session }) => clock(session?.keldim_vaqt) },
  { label: 'Ketdi', value: ({ session }) => clock(session?.ketdim_vaqt) },
  { label: 'Holat', value: presence },
]

/** Who of the branch came in the period; of several sessions the last one. */
export function StaffTable({ query, staff }: { query: UseQueryResult<BranchPeriod>; staff: BranchStaff | undefined }) {
  // `find` takes the first match, and the attendance is read newest first: of sessions begun at
  // 09:00 and 14:00 the one of 14:00 is shown. Another order in that query would change the times
  // here.
  const people = staff?.map((person) => ({
    ...person,
    id: person.user_id ?? person.ism,
    session: query.data?.attendance.find((row) => row.user_id === person.user_id),
  }))
  // Without a branch nothing is read.
  const source = query.isEnabled ? { query, rows: people } : { rows: [] }
  return (
    <Records {...source} title="Xodimlar holati" empty="Xodim topilmadi" columns={COLUMNS} card={(person) => <PersonCard {...person} />} />
  )
}

/** On phones, where whether somebody came must not be out of sight. */
function PersonCard(person: Person) {
  const { ism, role, session } = person
  // Undefined without a session, and then filtered out below, so that no lone dot follows the
  // role. A session still open reads like "09:00 – —".
  const hours = session && `${clock(session.keldim_vaqt)} – ${clock(session.ketdim_vaqt)}`
  return (
    <div className="flex items-center justify-between gap-3">
      <div className="min-w-0">
        <p className="wrap-anywhere font-semibold">{ism}</p>
        <p className="text-ink-3 text-sm">{[roleLabel(role), hours].filter(Boolean).join(' · ')}</p>
      </div>
      {presence(person)}
    </div>
  )
}
