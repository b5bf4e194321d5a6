import { useQuery } from '@tanstack/react-query'
import { FileSpreadsheet, ScanSearch, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { callFunction } from '#/core/backend/callFunction'
import { joinDays } from '#/core/days'
import { useExport } from '#/core/files/useExport'
import { branchChoices, useBranches } from '#/core/query/referenceData'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { ActionRow } from '#/core/ui/ActionRow'
import { Card } from '#/core/ui/Card'
import { Chip } from '#/core/ui/Chip'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { notify, showError, toast } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import type { Period } from './control/periods'
import { SuspiciousDaysCard } from './control/SuspiciousDaysCard'
import { MonitorPeriodChips, monitorDays } from './staffMonitorPage/MonitorPeriod'
import { StaffStatusList } from './staffMonitorPage/StaffStatusList'
import { buildStaffRows, type StaffMonitorRow, staffStatusQuery } from './staffMonitorPage/staffMonitor'

const loadExport = async () => (await import('./staffMonitorPage/exportStaffMonitor')).exportStaffMonitorExcel

/** The director sees who came, how late and for how long, and who has reported his sales. */
export function StaffMonitorPage() {
  const today = useToday()
  const [period, setPeriod] = useState<Period>('bugun')
  const [branchId, setBranchId] = useState('all')
  const [isSuspiciousOnly, setIsSuspiciousOnly] = useState(false)
  const range = monitorDays(period, today)
  const query = useQuery(staffStatusQuery(range))
  const excel = useExport(loadExport)
  const check = useSaveOnce(() => callFunction<{ notifications_sent: number }>('check-staff-status', { check_type: 'all' }))

  // Not those of the answer: the chosen one has to stay while another period is read.
  const { data: branches = [] } = useBranches()
  const branchName = branches.find(({ id }) => id === branchId)?.nom
  const rows = query.data && buildStaffRows(query.data, new Date(query.dataUpdatedAt))
  const shown = rows?.filter((row) => (!branchName || row.branch_nom === branchName) && (!isSuspiciousOnly || row.is_suspicious))

  function showAll() {
    setBranchId('all')
    setIsSuspiciousOnly(false)
  }

  async function exportStaffMonitor() {
    if (!shown?.length) return toast({ title: "Ma'lumot yo'q", destructive: true })
    if (await excel.run(shown, range)) notify.success('Excel yuklandi ✅')
  }

  async function runStaffStatusCheck() {
    const result = await check.save(undefined)
    if (!result) return
    if (!result.ok) return showError(result.error)
    toast({ title: 'Tekshiruv yakunlandi', description: `${result.data.notifications_sent} ta xabar yuborildi` })
  }

  return (
    <div className="grid gap-3">
      <PageHeader title="Xodimlar nazorati" detail={joinDays(range)} />
      <ActionRow
        actions={[
          { label: 'Excel', icon: FileSpreadsheet, onClick: exportStaffMonitor, busy: excel.isRunning, disabled: !shown },
          { label: 'Tekshirish', icon: ScanSearch, onClick: runStaffStatusCheck, busy: check.isSaving },
        ]}
      />
      <MonitorPeriodChips value={period} onChange={setPeriod} />
      <div className="flex min-w-0 flex-wrap items-center gap-2">
        <div className="min-w-0 flex-[1_1_10rem]">
          <ListChoice aria-label="Filial" value={branchId} onChange={setBranchId} options={branchChoices(branches)} />
        </div>
        <Chip
          chosen={isSuspiciousOnly}
          className={isSuspiciousOnly ? '*:border-destructive! *:bg-destructive!' : undefined}
          onClick={() => setIsSuspiciousOnly(!isSuspiciousOnly)}
        >
          <TriangleAlert aria-hidden />
          Haqiqiy emas
        </Chip>
      </div>
      <Loaded query={query} waiting={<Waiting />}>
        {({ sessions }) => (
          <>
            <MonitorStats rows={shown ?? []} />
            <SuspiciousDaysCard rows={sessions} />
            <StaffStatusList rows={shown ?? []} onClear={rows?.length ? showAll : undefined} />
          </>
        )}
      </Loaded>
    </div>
  )
}

const FIGURES = 'tiles tiles-3 lg:tiles-6'

const Waiting = () => (
  <>
    <TileSkeletons count={6} className={`${FIGURES} *:py-0.5`} />
    <Card className="py-1">
      <ListRowSkeletons start={false} />
    </Card>
  </>
)

function MonitorStats({ rows }: { rows: StaffMonitorRow[] }) {
  const count = (test: (row: StaffMonitorRow) => boolean) => rows.filter(test).length
  const owesReport = rows.some((row) => row.owes_report)
  return (
    <div className={FIGURES}>
      <StatCard title="Kelgan" value={count((row) => row.attendance_status === 'kelgan')} className="text-success" isLow />
      <StatCard title="Kech qolgan" value={count((row) => row.attendance_status === 'kech_qoldi')} className="text-warning" isLow />
      <StatCard title="Kelmagan" value={count((row) => row.attendance_status === 'kelmadi')} className="text-destructive" isLow />
      <StatCard title="Hisob yopgan" value={count((row) => row.report_status === 'yopdi')} className="text-success" isLow />
      <StatCard
        title="Yopmagan"
        value={count((row) => row.report_status === 'yopmadi')}
        className={owesReport ? 'text-destructive' : undefined}
        isLow
      />
      <StatCard title="Haqiqiy emas" value={count((row) => row.is_suspicious)} className="text-destructive" isLow />
    </div>
  )
}
