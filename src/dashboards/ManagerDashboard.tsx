import { usePrefetchQuery, useQuery, useQueryClient } from '@tanstack/react-query'
import { RefreshCw } from 'lucide-react'
import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { rangeInWords } from '#/core/days'
import { useBranchNames } from '#/core/query/referenceData'
import { useReadDaily } from '#/core/query/useReadDaily'
import type { Role } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { CardBoundary } from '#/core/ui/CardBoundary'
import { classes } from '#/core/ui/classes'
import { FirstWait } from '#/core/ui/FirstWait'
import { lateCard } from '#/core/ui/lateCard'
import { OldFigures } from '#/core/ui/OldFigures'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { showError } from '#/core/ui/toast'
import { useAvgUstama } from '#/sales/useAvgUstama'
import { HomeSkeleton } from './HomeSkeleton'
import { BranchBalanceButton } from './managerDashboard/BranchBalanceButton'
import { BranchStatCards } from './managerDashboard/BranchStatCards'
import { ManagerProfileCard } from './managerDashboard/ManagerProfileCard'
import { ManagerRatingCard } from './managerDashboard/ManagerRatingCard'
import { type ManagerPeriod, managerFigures, managerPeriodRange } from './managerDashboard/managerPeriod'
import { branchPeriodQuery, ownCardQuery, useBranchStaff } from './managerDashboard/managerQueries'
import { useManagerRating } from './managerDashboard/managerRating'
import { type CustomDays, PeriodChooser } from './managerDashboard/PeriodChooser'
import { StaffTable } from './managerDashboard/StaffTable'
import { useBranchFeed } from './managerDashboard/useBranchFeed'
import { QuickModulesSheet } from './quickModules/QuickModulesSheet'
import { PendingRequestsWidget } from './requests/PendingRequestsWidget'
import { pendingRequestsQuery } from './requests/pendingRequests'
import { useWasTrue } from './useWasTrue'
import { WhenNear } from './WhenNear'

const chartPlace = <Skeleton className="h-72 rounded-card" />
const SalaryHistoryChart = lateCard(async () => (await import('./managerDashboard/SalaryHistoryChart')).SalaryHistoryChart, chartPlace)
const printerPlace = <Skeleton className="h-48 rounded-card" />
const PrinterStatusCard = lateCard(async () => (await import('#/device/PrinterStatusCard')).PrinterStatusCard, printerPlace)
const historyPlace = <Skeleton className="h-dvh rounded-card" />
const BranchCashHistory = lateCard(async () => (await import('./managerDashboard/BranchCashHistory')).BranchCashHistory, historyPlace)

const ROLE: Role = 'menejer'

/** The manager's home: his branch and his rating. */
export function ManagerDashboard() {
  const { user, profile } = useAuth()
  return user && profile && <BranchHome userId={user.id} profile={profile} />
}

type BranchHomeProps = { userId: string; profile: NonNullable<ReturnType<typeof useAuth>['profile']> }

function BranchHome({ userId, profile }: BranchHomeProps) {
  const branchId = profile.branch_id
  const today = useReadDaily()
  const [period, setPeriod] = useState<ManagerPeriod>('1d')
  const [custom, setCustom] = useState<CustomDays>({})
  const days = managerPeriodRange(period, custom.from, custom.to, today)
  const read = useQuery(branchPeriodQuery(branchId, days))
  // Asked first, together with the figures.
  usePrefetchQuery(pendingRequestsQuery(userId, branchId))
  const requests = useQuery(pendingRequestsQuery(userId, branchId))
  const { data: rows, isError, isFetching } = read
  const staff = useBranchStaff(rows, days)
  const ustama = useAvgUstama(days.from, days.to, branchId)
  const figures = rows && managerFigures(rows, ustama)
  const uniqueWorkers = new Set(rows?.attendance.map(({ user_id }) => user_id)).size
  const missing = isError && !isFetching ? '—' : '...'
  useBranchFeed(branchId)
  // The figures are asked first.
  const rating = useManagerRating(userId, branchId, today, useWasTrue(!isFetching))

  return (
    <FirstWait above={requests} figures={read} skeleton={<HomeSkeleton />}>
      {(place) => (
        <>
          <OldFigures />
          <OwnCard userId={userId} profile={profile} rating={rating.data} />
          <CardBoundary key={place}>
            <PendingRequestsWidget />
          </CardBoundary>
          <PageHeader
            title="Menejer paneli"
            detail="Filial ko'rsatkichlari"
            action={<RefreshButton onRefresh={branchId === null ? undefined : read.refetch} />}
          />
          <CardBoundary>
            <QuickModulesSheet role={ROLE} />
          </CardBoundary>
          <PeriodChooser
            period={period}
            custom={custom}
            onChoose={(next, chosen = custom) => {
              setPeriod(next)
              setCustom(chosen)
            }}
          />
          {period !== '1d' && (
            <p className="flex flex-wrap items-center gap-x-3 text-ink-3 text-sm">
              {rangeInWords(days)}
              <span className="badge tone-primary">{rows ? uniqueWorkers : missing} xodim ishlagan</span>
            </p>
          )}
          <CardBoundary>
            <BranchBalanceButton />
          </CardBoundary>
          {isError && !rows && (
            <Button variant="quiet" busy={isFetching} onClick={() => void read.refetch()}>
              Qayta urinish
            </Button>
          )}
          <CardBoundary>
            <BranchStatCards from={days.from} rows={rows} staff={staff} figures={figures} uniqueWorkers={uniqueWorkers} missing={missing} />
          </CardBoundary>
          <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
            <CardBoundary>
              <ManagerRatingCard rating={rating} />
            </CardBoundary>
            <WhenNear placeholder={chartPlace}>
              <SalaryHistoryChart userId={userId} />
            </WhenNear>
          </div>
          <CardBoundary>
            <StaffTable query={read} staff={staff} />
          </CardBoundary>
          <WhenNear placeholder={printerPlace}>
            <PrinterStatusCard compact showSettingsLink />
          </WhenNear>
          <WhenNear placeholder={historyPlace}>
            <BranchCashHistory branchId={branchId} />
          </WhenNear>
        </>
      )}
    </FirstWait>
  )
}

type OwnCardProps = BranchHomeProps & { rating: ReturnType<typeof useManagerRating>['data'] }

function OwnCard({ userId, profile, rating }: OwnCardProps) {
  const options = ownCardQuery(userId)
  const { data: card } = useQuery(options)
  const client = useQueryClient()
  const branchName = useBranchNames().get(profile.branch_id ?? '')
  return (
    <ManagerProfileCard
      profileId={profile.id}
      userId={userId}
      name={profile.ism}
      branchName={branchName ?? '—'}
      avatarUrl={card ? card.avatar_url : profile.avatar_url}
      joinedAt={card?.created_at}
      rating={rating}
      onAvatarChanged={(avatar_url) => client.setQueryData(options.queryKey, (shown) => shown && { ...shown, avatar_url })}
    />
  )
}

function RefreshButton({ onRefresh }: { onRefresh?: () => Promise<{ error: unknown }> }) {
  const [isRefreshing, setIsRefreshing] = useState(false)
  async function refresh() {
    if (!onRefresh) return
    setIsRefreshing(true)
    const { error } = await onRefresh()
    setIsRefreshing(false)
    if (error) showError(toFriendlyError(error))
  }
  return (
    <Button variant="outline" size="small" disabled={isRefreshing} onClick={() => void refresh()} className="min-w-11">
      <RefreshCw aria-hidden className={classes(isRefreshing && 'animate-spin')} />
      {/* The smallest phones show the sign alone. */}
      <span className="max-[24rem]:sr-only">{isRefreshing ? 'Yangilanmoqda...' : 'Sinxronlash'}</span>
    </Button>
  )
}
