import { useState } from 'react'
import { Amount } from '#/core/ui/Amount'
import { Card } from '#/core/ui/Card'
import { DateRangePicker, type PickedRange } from '#/core/ui/DateRangePicker'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { GroupedCollapsibleList } from '#/core/ui/GroupedCollapsibleList'
import { ListRow } from '#/core/ui/ListRow'
import { AttendanceDetails } from '#/dashboards/AttendanceDetails'
import { ExpensesDetails } from '#/dashboards/ExpensesDetails'
import { ProfitDetails } from '#/dashboards/ProfitDetails'
import { SalesDetails } from '#/dashboards/SalesDetails'
import { Section } from './Section'

const now = new Date()
const EXPENSES = Array.from({ length: 460 }, (_, index) => ({
  id: index,
  miqdor: 25_000 + index * 500,
  turi: index % 3 ? 'Kommunal' : null,
  sabab: index % 4 ? `Hisob ${index}` : null,
  sana: new Date(now.getFullYear(), now.getMonth(), now.getDate() - (index < 450 ? 0 : (index - 449) ** 2)).toISOString(),
}))
const SALES = [12, 31, 5].map((day) => ({
  sana: `2026-12-${String(day).padStart(2, '0')}`,
  naxt: 4_250_000,
  humo: 1_800_000,
  uzkard: 2_140_000,
  click: 960_000,
  qora_kassa: 0,
  uyga_pul: 12_500_000 * day,
}))
const STAFF = ['Dilnoza Karimova', 'Sardor Mirzayev', 'Aziz', 'Malika Yusupova', 'Muhammadyusuf Abdurahmonov'].map((ism, index) => ({
  ism,
  user_id: String(index),
  role: 'xodim' as const,
  absence: 'absent' as const,
}))
const SHIFTS = [0, 1, 4].map((id) => ({
  user_id: String(id),
  keldim_vaqt: '2026-12-31T04:02:00Z',
  ketdim_vaqt: id === 1 ? '2026-12-31T13:00:00Z' : null,
}))

export function DisplayControls() {
  const [range, setRange] = useState<PickedRange>()
  return (
    <>
      <Section title="Ko‘rsatkichlar">
        <DateRangePicker dateRange={range} onConfirm={setRange} className="justify-self-start" />
        <Card className="flex flex-wrap items-center gap-4">
          {STAFF.map(({ ism }) => (
            <EmployeeAvatar key={ism} name={ism} />
          ))}
          <EmployeeAvatar name="" size="md" editable onEditClick={() => undefined} />
          <EmployeeAvatar name="Dilnoza Karimova" size="lg" />
          <EmployeeAvatar name="Sardor Mirzayev" size="xl" editable onEditClick={() => undefined} />
        </Card>
        <GroupedCollapsibleList
          items={EXPENSES}
          defaultOpen="yesterday"
          getDate={(expense) => expense.sana}
          getAmount={(expense) => expense.miqdor}
          renderGroup={(rows) => (
            <div>
              {rows.map((row) => (
                <ListRow key={row.id} id={row.id} title={row.turi ?? 'Boshqa'} detail={row.sabab} end={<Amount value={row.miqdor} />} />
              ))}
            </div>
          )}
        />
      </Section>
      <Section title="Ko‘rsatkich tafsilotlari">
        <Card>
          <SalesDetails sales={SALES} />
        </Card>
        <Card>
          <ExpensesDetails expenses={EXPENSES.slice(440)} />
        </Card>
        <Card className="grid gap-4">
          <ProfitDetails income={48_620_000} expense={31_905_000} profit={16_715_000} taken={48_620_000} />
          <ProfitDetails income={0} expense={500} profit={-500} taken={0} />
        </Card>
        <Card>
          <AttendanceDetails attendance={SHIFTS} staff={STAFF} />
        </Card>
      </Section>
    </>
  )
}
