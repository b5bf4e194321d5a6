import { formatDateTime } from '#/core/days'
import type { Read } from '#/core/query/joinReads'
import { roleLabel } from '#/core/session/roles'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { Table } from '#/core/ui/Table'
import type { BranchPeriod } from './managerQueries'

const clock = (moment: string | null | undefined) => formatDateTime(moment).slice(-5) || '—'

/** Who of the branch came in the period; of several sessions the last one. */
export function StaffTable({ query }: { query: Read<BranchPeriod> }) {
  return (
    <Card className="p-0">
      <h2 className="px-4 pt-3 pb-1">Xodimlar holati</h2>
      {query.isEnabled ? (
        <Loaded query={query} waiting={<ListRowSkeletons start={false} />}>
          {(rows) => (rows.staff.length > 0 ? <StaffRows {...rows} /> : <NoStaff />)}
        </Loaded>
      ) : (
        <NoStaff />
      )}
    </Card>
  )
}

const NoStaff = () => <p className="px-4 py-8 text-center text-ink-3">Xodim topilmadi</p>

function StaffRows({ staff, attendance }: Pick<BranchPeriod, 'staff' | 'attendance'>) {
  return (
    <Table>
      <thead>
        <tr>
          {['Xodim', 'Lavozim', 'Keldi', 'Ketdi', 'Holat'].map((label) => (
            <th key={label}>{label}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {staff.map(({ user_id, ism, role }) => {
          const session = attendance.find((row) => row.user_id === user_id)
          return (
            <tr key={user_id ?? ism}>
              <td className="font-semibold">{ism}</td>
              <td>{roleLabel(role)}</td>
              <td>{clock(session?.keldim_vaqt)}</td>
              <td>{clock(session?.ketdim_vaqt)}</td>
              <td>{session ? <Badge tone="success">Keldi</Badge> : <Badge tone="destructive">Kelmadi</Badge>}</td>
            </tr>
          )
        })}
      </tbody>
    </Table>
  )
}
