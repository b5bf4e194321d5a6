import { useQuery } from '@tanstack/react-query'
import { Activity, CalendarCheck, RefreshCw, UserCheck, Users } from 'lucide-react'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useMinuteClock } from '#/attendance/useMinuteClock'
import { formatYmd } from '#/core/days'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { searchFor } from '#/core/textSearch'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { FilterBar } from '#/core/ui/FilterBar'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { useToday } from '#/core/useToday'
import { NOT_IN_PROFIT } from '#/finance/financeTotals'
import { ManagerCard } from './managersControlPage/ManagerCard'
import { ManagersActivity } from './managersControlPage/ManagersActivity'
import { ManagersAnalytics } from './managersControlPage/ManagersAnalytics'
import { averageAttendance, isOnline, type ManagerOverview, managersOverviewQuery } from './managersControlPage/managersOverview'

const TABS = [
  { value: 'managers', label: 'Menejerlar' },
  { value: 'analytics', label: 'Analitika' },
  { value: 'activity', label: 'Faollik tarixi' },
]

/** What the managers of all branches have done this month. */
export function ManagersControlPage() {
  const today = useToday()
  const query = useQuery(managersOverviewQuery(today))
  useRealtimeTable('audit_log', [['managers-overview']])
  useRealtimeTable('attendance', [['managers-overview']])
  const [tab, setTab] = useState('managers')

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title="Menejerlar nazorati"
        detail="Barcha menejerlar faolligi va audit timeline"
        action={
          <Button variant="outline" size="small" disabled={query.isFetching} onClick={() => void query.refetch()}>
            <RefreshCw aria-hidden className={classes(query.isFetching && 'animate-spin')} /> Yangilash
          </Button>
        }
      />
      <Loaded query={query} waiting={<FiguresSkeleton />}>
        {({ managers, activities }) => (
          <>
            <div className="tiles md:tiles-4">
              <StatCard title="Jami menejerlar" value={managers.length} icon={Users} />
              <OnlineManagers managers={managers} />
              <StatCard
                title="Bugun faollar"
                value={managers.filter(({ last_active }) => last_active && formatYmd(last_active) === today).length}
                icon={UserCheck}
                color="warning"
              />
              <StatCard title="O'rtacha davomat" value={`${averageAttendance(managers)}%`} icon={CalendarCheck} color="success" />
            </div>
            <Tabs label="Ko'rinish" value={tab} onChange={setTab} tabs={TABS}>
              <TabPanel value="managers">
                <ManagersList managers={managers} />
              </TabPanel>
              <TabPanel value="analytics">
                <ManagersAnalytics managers={managers} />
              </TabPanel>
              <TabPanel value="activity">
                <ManagersActivity activities={activities} />
              </TabPanel>
            </Tabs>
          </>
        )}
      </Loaded>
    </div>
  )
}

function OnlineManagers({ managers }: { managers: readonly ManagerOverview[] }) {
  const now = useMinuteClock()
  return <StatCard title="Onlayn" value={managers.filter((manager) => isOnline(manager, now)).length} icon={Activity} color="success" />
}

function ManagersList({ managers }: { managers: readonly ManagerOverview[] }) {
  const navigate = useNavigate()
  const [search, setSearch] = useState('')
  const isFound = searchFor(search)
  const found = managers.filter(({ ism, branch_name }) => isFound(ism, branch_name))
  return (
    <div className="grid grid-cols-1 gap-3">
      <FilterBar search={search} onSearch={setSearch} placeholder="Ism yoki filial bo'yicha qidirish..." />
      <p className="text-ink-3 text-xs">Filial sof foydasi: {NOT_IN_PROFIT}</p>
      <Records
        rows={found}
        empty="Menejerlar topilmadi"
        onClear={search.trim() ? () => setSearch('') : undefined}
        card={(manager) => <ManagerCard manager={manager} onOpen={() => void navigate(`/employee/${manager.id}`)} />}
      />
    </div>
  )
}
