import type { Absence } from '#/attendance/workTerms'
import type { Database } from '#/core/backend/database'
import { clockTime } from '#/core/days'
import { roleLabel } from '#/core/session/roles'
import { ListRow } from '#/core/ui/ListRow'
import { DetailSection, DetailTiles } from './details/DetailTiles'
import { presence } from './details/detailRules'

const SHOWN_AT_WORK = 8

type Tables = Database['public']['Tables']
type Attendance = Pick<Tables['attendance']['Row'], 'user_id' | 'keldim_vaqt' | 'ketdim_vaqt'>
type StaffMember = Pick<Tables['profiles']['Row'], 'user_id' | 'ism' | 'role'> & { absence: Absence }

export function AttendanceDetails({ attendance, staff }: { attendance: readonly Attendance[]; staff: readonly StaffMember[] }) {
  const { came, missing, atWork } = presence(staff, attendance)
  return (
    <div className="grid gap-4">
      <DetailTiles
        unit=""
        tiles={[
          { label: 'Keldi', value: came },
          { label: 'Kelmadi', value: missing },
        ]}
      />
      {atWork.length > 0 && (
        <DetailSection title="Hozir ishda">
          <div className="-mx-4">
            {atWork.slice(0, SHOWN_AT_WORK).map(({ person, since }) => (
              <ListRow key={person.user_id} title={person.ism} detail={roleLabel(person.role)} end={clockTime(since)} />
            ))}
          </div>
        </DetailSection>
      )}
    </div>
  )
}
