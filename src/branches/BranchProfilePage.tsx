import { useQuery } from '@tanstack/react-query'
import { CalendarDays, ChartLine, History, type LucideIcon, Truck, Users, Wallet } from 'lucide-react'
import { useState } from 'react'
import { useParams } from 'react-router'
import { todayYmd } from '#/core/days'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { Skeleton } from '#/core/ui/Skeleton'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { BranchSalesAnalytics } from './branchProfilePage/analytics/BranchSalesAnalytics'
import { BranchHeader } from './branchProfilePage/BranchHeader'
import { BranchSalesCalendar } from './branchProfilePage/calendar/BranchSalesCalendar'
import { FinanceTab } from './branchProfilePage/FinanceTab'
import { HistoryTab } from './branchProfilePage/HistoryTab'
import { branchProfileQuery } from './branchProfilePage/profileQueries'
import { StaffTab } from './branchProfilePage/StaffTab'
import { SuppliersTab } from './branchProfilePage/SuppliersTab'
import { RESERVE_PERIODS, type ReservePeriod, reservePeriodDays } from './reserve/reservePeriod'

const SECTIONS = [
  { value: 'finance', label: <TabLabel icon={Wallet} name="Moliya" /> },
  { value: 'calendar', label: <TabLabel icon={CalendarDays} name="Kalendar" /> },
  { value: 'suppliers', label: <TabLabel icon={Truck} name="Ta'minot" /> },
  { value: 'sales', label: <TabLabel icon={ChartLine} name="Savdo" /> },
  { value: 'hr', label: <TabLabel icon={Users} name="HR" /> },
  { value: 'history', label: <TabLabel icon={History} name="Tarix" /> },
] as const

/** Everything that the director wants to know of one branch. */
export function BranchProfilePage() {
  const { id = '' } = useParams()
  const branch = useQuery(branchProfileQuery(id))
  const [section, setSection] = useState<(typeof SECTIONS)[number]['value']>('finance')
  const [period, setPeriod] = useState<ReservePeriod>('month')
  // The days stay as they were when the period was chosen, also past midnight.
  const [days, setDays] = useState(() => reservePeriodDays(period, todayYmd()))

  function choosePeriod(next: ReservePeriod) {
    setPeriod(next)
    setDays(reservePeriodDays(next, todayYmd()))
  }

  return (
    <div className="grid gap-3">
      <Loaded query={branch} waiting={<PageSkeleton />} failedTitle="Filial yuklanmadi">
        {(found) =>
          found ? (
            <>
              <BranchHeader branch={found} />
              <FilterChips label="Moliya davri" value={period} onChange={choosePeriod} options={RESERVE_PERIODS} />
              <Tabs label="Filial bo'limlari" value={section} onChange={setSection} tabs={SECTIONS}>
                <TabPanel value="finance" className="grid gap-3">
                  <FinanceTab branchId={id} days={days} />
                </TabPanel>
                <TabPanel value="calendar" className="grid gap-3">
                  <BranchSalesCalendar branchId={id} />
                </TabPanel>
                <TabPanel value="suppliers" className="grid gap-3">
                  <SuppliersTab branchId={id} />
                </TabPanel>
                <TabPanel value="sales" className="grid gap-3">
                  <BranchSalesAnalytics branchId={id} />
                </TabPanel>
                <TabPanel value="hr" className="grid gap-3">
                  <StaffTab branchId={id} />
                </TabPanel>
                <TabPanel value="history">
                  <HistoryTab branchId={id} />
                </TabPanel>
              </Tabs>
            </>
          ) : (
            <Card>
              <EmptyState title="Filial topilmadi" />
            </Card>
          )
        }
      </Loaded>
    </div>
  )
}

/** On phones the word stands below its sign, so that all six are in sight. */
function TabLabel({ icon: Icon, name }: { icon: LucideIcon; name: string }) {
  return (
    <span className="flex items-center gap-x-1.5 max-md:-mx-2 max-md:flex-col max-md:text-[11px]/4">
      <Icon aria-hidden className="size-5" />
      {name}
    </span>
  )
}

function PageSkeleton() {
  return (
    <>
      <Skeleton className="h-64 rounded-card" />
      <Skeleton className="h-72 rounded-card" />
    </>
  )
}
