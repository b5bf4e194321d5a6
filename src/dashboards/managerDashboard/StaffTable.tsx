import { formatDateTime } from '#/core/days'
import { roleLabel } from '#/core/session/roles'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Table } from '#/core/ui/Table'
import type { BranchPeriod } from './managerQueries'

const clock = (moment: string | null | undefined) => formatDateTime(moment).slice(-5) || '—'

type StaffTableProps = { rows: BranchPeriod | undefined; isLoading: boolean }

/** Who of the branch came in the period; of several sessions the last one. */
export function StaffTable({ rows, isLoading }: StaffTableProps) {
  const { staff, attendance } = rows ?? { staff: [], attendance: [] }
  return (
    <Card className="p-0">
      <h2 className="px-4 pt-3 pb-1">Xodimlar holati</h2>
      {!rows && isLoading ? (
        <ListRowSkeletons start={false} />
      ) : staff.length === 0 ? (
        <p className="px-4 py-8 text-center text-ink-3">Xodim topilmadi</p>
      ) : (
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
      )}
    </Card>
  )
}
