import { useState } from 'react'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { PageHeader } from '#/core/ui/PageHeader'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { EmployeeLiveMap } from './employeeMapPage/EmployeeLiveMap'
import { LocationHistory } from './employeeMapPage/LocationHistory'

const TABS = [
  { value: 'live', label: 'Jonli' },
  { value: 'history', label: 'Tarix' },
] as const

/** The director sees all staff, a manager that of his branch; without a branch he sees nobody. */
export function EmployeeMapPage() {
  const { profile } = useAuth()
  const [tab, setTab] = useState<(typeof TABS)[number]['value']>('live')
  const scopedBranchId = isDirector(profile?.role) ? undefined : (profile?.branch_id ?? '')
  return (
    <div className="grid gap-3">
      <PageHeader title="Xodimlar xaritasi" detail="Real-vaqt va tarixiy GPS kuzatuvi" />
      <Tabs label="Xarita" value={tab} onChange={setTab} tabs={TABS}>
        <TabPanel value="live">
          <EmployeeLiveMap scopedBranchId={scopedBranchId} />
        </TabPanel>
        <TabPanel value="history">
          <LocationHistory scopedBranchId={scopedBranchId} />
        </TabPanel>
      </Tabs>
    </div>
  )
}
