import { useQuery } from '@tanstack/react-query'
import { AlarmClock, CalendarCheck, Clock, FileSpreadsheet } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useSearchParams } from 'react-router'
import type { DateRange } from '#/core/days'
import { useExport } from '#/core/files/useExport'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { isDirector, isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { FirstWait } from '#/core/ui/FirstWait'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { PeriodChips } from '#/core/ui/PeriodChips'
import { Skeleton } from '#/core/ui/Skeleton'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { useClock } from '#/core/useClock'
import { useToday } from '#/core/useToday'
import { getAttendanceMode } from './attendanceMode'
import { AttendanceHistory } from './attendancePage/AttendanceHistory'
import { AttendanceStatusTiles } from './attendancePage/AttendanceStatusTiles'
import { attendanceDays } from './attendancePage/attendanceDays'
import { isDesktopBlocked } from './attendancePage/attendanceFlows'
import { minVersionQuery } from './attendancePage/attendanceMinVersion'
import { attendanceHistoryQuery, type HistorySession } from './attendancePage/attendanceQueries'
import { FlowButtons } from './attendancePage/FlowButtons'
import { FlowDialogs } from './attendancePage/FlowDialogs'
import { ConnectionNotices, DeviceNotices, PermissionNotices, VersionNotice } from './attendancePage/PageNotices'
import { StaffSummary } from './attendancePage/StaffSummary'
import { isOvertime, TodayCard } from './attendancePage/TodayCard'
import { useAttendanceFlows } from './attendancePage/useAttendanceFlows'
import { useAttendanceOutboxSync } from './attendancePage/useAttendanceOutboxSync'
import { useGpsProbe } from './attendancePage/useGpsProbe'
import { useNativeSessionCheck } from './attendancePage/useNativeSessionCheck'
import { usePositionView } from './attendancePage/usePositionView'
import { groupSessionsByUserDay, isLateDay } from './attendanceStatus'
import { ATTENDANCE_RADIUS_M } from './branchArea'
import { hasGpsConsent } from './capture/gpsConsent'
import { PERIODS, type Period } from './control/periods'
import { PermissionStatusCard } from './deviceGuides/PermissionStatusCard'
import { StrongModeSettingsCard } from './deviceGuides/StrongModeSettingsCard'
import { type OwnBranch, ownBranchQuery } from './ownBranch'
import { endableSessionOf, openSessionOf, ownSessionsQuery } from './ownSessions'
import { useMinuteClock } from './useMinuteClock'
import { formatHoursMinutes, workedMinutes } from './workHours'

/** Everybody marks here when he comes and goes, and reads it back; leaders see their people. */
export function AttendancePage() {
  const { profile } = useAuth()
  const userId = profile?.user_id ?? ''
  const isLeader = isManagerOrDirector(profile?.role)
  const isOnline = useOnlineStatus()
  const today = useToday()
  const [period, setPeriod] = useState<Period>('bugun')

  const now = useClock()
  const own = useQuery(ownSessionsQuery(userId, today))
  const openSession = openSessionOf(own.data)
  const endableSession = endableSessionOf(own.data, now)
  const { data: branch } = useQuery(ownBranchQuery(profile?.branch_id ?? ''))
  // Who is moved to another branch during his shift goes on where he came.
  const { data: workplace } = useQuery(ownBranchQuery(endableSession?.branch_id ?? ''))
  const { data: minVersion } = useQuery(minVersionQuery)
  // "Keldim" asks for it, and may have no network then.
  useQuery({ queryKey: ['gps-consent', userId], queryFn: () => hasGpsConsent(userId), enabled: userId !== '' })
  const range = attendanceDays(period, today)
  const history = useQuery(attendanceHistoryQuery(range, isLeader ? null : userId))
  // Nobody knows how long the list of his people will be: what stands below it comes with it.
  const awaitsStaff = isLeader && history.isLoading

  const gps = useGpsProbe()
  const view = usePositionView(workplace, openSession !== undefined)
  const { runSync } = useAttendanceOutboxSync()
  const flows = useAttendanceFlows({ openSession, endableSession, branch, workplace, minVersion, sendWaiting: runSync })
  useNativeSessionCheck(openSession, () => void own.refetch())
  useDepartureLink(own.data !== undefined && !own.isFetching, (isConfirmed) => {
    if (!endableSession) return
    if (isConfirmed) void flows.handleCheckOut()
    else flows.setQuestion({ departure: null })
  })

  const isStrict = getAttendanceMode() === 'strict'
  const isBlocked = isDesktopBlocked(profile?.role)
  const isGpsMissing = gps.isAvailable === false
  // Where the location is allowed it may take long to find, but then nothing has to be said above the page.
  const isAskingPhone = !flows.permission || (flows.permission.foreground !== 'granted' && gps.isAvailable === null)
  return (
    <div className="grid gap-3">
      <FlowDialogs flows={flows} endableSession={endableSession} branchName={branch?.nom} />
      <PageHeader
        title="Davomat"
        beside={<ModuleGuideButton moduleKey="attendance" />}
        detail="Anti-cheat davomat tizimi"
        action={isLeader && <ExcelButton range={range} branch={branch} sessions={history.data} />}
      />
      <DeviceNotices isBlocked={isBlocked} />
      <FirstWait above={{ isPending: isAskingPhone }} skeleton={<Skeleton className="h-dvh rounded-card" />}>
        {() => (
          <>
            <PermissionStatusCard foregroundOnly={!isStrict} onStatusChange={flows.setPermission} />
            {minVersion && <VersionNotice {...minVersion} />}
            {isStrict && <StrongModeSettingsCard />}
            <PermissionNotices status={flows.permission} />
            <AttendanceStatusTiles
              isOnline={isOnline}
              gpsAvailable={gps.isAvailable}
              gpsError={gps.error}
              isInsideRadius={view.isInside}
              distance={view.distance}
              radiusMeters={ATTENDANCE_RADIUS_M}
            />
            <ConnectionNotices isOnline={isOnline} isGpsMissing={isGpsMissing} gpsError={gps.error} />
            <PeriodChips value={period} onChange={setPeriod} options={PERIODS} />
            {history.isPending && <TileSkeletons count={3} className="tiles tiles-3" />}
            {history.data && (isLeader ? <StaffSummary sessions={history.data} /> : <OwnSummary sessions={history.data} />)}
            {!isDirector(profile?.role) && (
              <>
                {!awaitsStaff && (
                  <Loaded query={own} waiting={<Skeleton className="h-40 rounded-card" />} failedTitle="Bugungi davomat yuklanmadi">
                    {(sessions) => <TodayCard sessions={sessions} branch={branch} view={view} />}
                  </Loaded>
                )}
                {/* Who comes while nothing can be read must be able to say so. */}
                <FlowButtons
                  sessions={own.data ?? (own.isError ? [] : undefined)}
                  isOvertime={isOvertime(own.data, branch, now)}
                  isBlocked={isBlocked}
                  flows={flows}
                />
              </>
            )}
            {awaitsStaff ? <Skeleton className="h-96 rounded-card" /> : <AttendanceHistory query={history} showsNames={isLeader} />}
          </>
        )}
      </FirstWait>
    </div>
  )
}

const loadExport = async () => (await import('./attendancePage/exportAttendance')).exportAttendanceExcel

function ExcelButton({ range, branch, sessions }: { range: DateRange; branch?: OwnBranch; sessions?: HistorySession[] }) {
  const { profile } = useAuth()
  const excel = useExport(loadExport)
  return (
    <Button
      variant="outline"
      size="small"
      busy={excel.isRunning}
      disabled={!sessions}
      onClick={() =>
        sessions && void excel.run({ range, branch: isDirector(profile?.role) ? undefined : branch, exportedBy: profile?.ism, sessions })
      }
    >
      <FileSpreadsheet aria-hidden />
      Excel
    </Button>
  )
}

function OwnSummary({ sessions }: { sessions: HistorySession[] }) {
  const now = useMinuteClock()
  const days = groupSessionsByUserDay(sessions, new Date(now))
  return (
    <div className="tiles tiles-3 *:min-w-min">
      <StatCard title="Ish kunlari" value={days.length} icon={CalendarCheck} />
      <StatCard title="Jami soat" value={formatHoursMinutes(workedMinutes(sessions, new Date(now)))} icon={Clock} />
      <StatCard title="Kechikish" value={days.filter(isLateDay).length} icon={AlarmClock} color="destructive" />
    </div>
  )
}

/**
 * The notice of the running shift leads here with "Ketdim" in the address. It is for the session that is open now: left standing, it
 * would end the next one right after "Keldim".
 */
function useDepartureLink(isReady: boolean, leave: (isConfirmed: boolean) => void): void {
  const [params, setParams] = useSearchParams()
  const isAsked = params.get('action') === 'ketdim'
  const answer = useEffectEvent(() => {
    const isConfirmed = params.get('confirmed') === '1'
    params.delete('action')
    params.delete('confirmed')
    setParams(params, { replace: true })
    leave(isConfirmed)
  })
  useEffect(() => {
    if (isAsked && isReady) answer()
  }, [isAsked, isReady])
}
