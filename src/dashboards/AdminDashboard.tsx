import { usePrefetchQuery } from '@tanstack/react-query'
import { ChevronDown } from 'lucide-react'
import { useDeferredValue, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { useBranches, useProfilesLite } from '#/core/query/referenceData'
import { useReadDaily } from '#/core/query/useReadDaily'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import type { Role } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { CardBoundary, FailedCard } from '#/core/ui/CardBoundary'
import { FirstWait } from '#/core/ui/FirstWait'
import { lateCard } from '#/core/ui/lateCard'
import { OldFigures } from '#/core/ui/OldFigures'
import { showError } from '#/core/ui/toast'
import { Unfolding } from '#/core/ui/Unfolding'
import { SmsBalanceBanner } from '#/messaging/SmsBalanceBanner'
import { smsBalanceQuery, useSmsBalance } from '#/messaging/smsBalance'
import { NoBranchNotice } from '#/sales/NoBranchNotice'
import { useCashLedgerLive } from '#/sales/useCashLedger'
import { BranchCardList } from './adminDashboard/BranchCardList'
import { DashboardAlerts } from './adminDashboard/DashboardAlerts'
import { DirectorHeader } from './adminDashboard/DirectorHeader'
import { directorAlerts } from './adminDashboard/directorAlerts'
import { SectionHeader } from './adminDashboard/SectionHeader'
import { ChartSkeleton, ListSkeleton } from './adminDashboard/skeletons'
import { TodayTiles } from './adminDashboard/TodayTiles'
import { TotalBalanceCard } from './adminDashboard/TotalBalanceCard'
import { TurnoverCard } from './adminDashboard/TurnoverCard'
import { useAnalysis } from './adminDashboard/useAnalysis'
import { useDirectorOverview, useNewestOverview } from './adminDashboard/useDirectorOverview'
import { type OverviewPeriod, stillHolds } from './directorOverview'
import { HomeSkeleton } from './HomeSkeleton'
import { LeaveDecisionPopup } from './leave/LeaveDecisionPopup'
import { useIncomingLeave } from './leave/useIncomingLeave'
import { QuickModulesSheet } from './quickModules/QuickModulesSheet'
import { PendingRequestsWidget } from './requests/PendingRequestsWidget'

const SalesTrendChart = lateCard(async () => (await import('./adminDashboard/SalesTrendChart')).SalesTrendChart, <ChartSkeleton />)
const BranchCompareChart = lateCard(async () => (await import('./adminDashboard/BranchCompareChart')).BranchCompareChart, <ChartSkeleton />)
const CashSplitDonut = lateCard(async () => (await import('./adminDashboard/CashSplitDonut')).CashSplitDonut, <ChartSkeleton />)
const DetailedAnalysis = lateCard(async () => (await import('./adminDashboard/DetailedAnalysis')).DetailedAnalysis, <ListSkeleton />)

const ROLE: Role = 'direktor'

/** The director's home: the whole chain at a glance, and everything about a period when he wants to know more. */
export function AdminDashboard() {
  const today = useReadDaily()
  const [period, setPeriod] = useState<OverviewPeriod>('month')
  const [isAnalysisOpen, setIsAnalysisOpen] = useState(false)
  const [syncing, setSyncing] = useState(false)
  const overview = useDirectorOverview(period)
  usePrefetchQuery(smsBalanceQuery)
  const smsBalance = useSmsBalance(true)
  const analysis = useAnalysis(today, isAnalysisOpen)
  const leave = useIncomingLeave()
  const branches = useBranches()
  const { user } = useAuth()
  const name = useProfilesLite().data?.find((profile) => profile.user_id === user?.id)?.ism
  useLiveFigures()

  const { data, isError, isFetching, refetch } = overview
  const isLoading = data === undefined && !isError
  const chain = useNewestOverview(overview)
  const isMissing = isError && chain === undefined
  const noon = new Date(`${today}T12:00`)
  const holds = { today: chain && stillHolds(chain, noon).today, period: data && stillHolds(data, noon).period }
  // What lies below the first screen is drawn after it, so that all of it together does not hold up a slow phone.
  const lowerChain = useDeferredValue(chain)
  const lowerPeriod = useDeferredValue(holds.period ? data : undefined)
  const lowestPeriod = useDeferredValue(lowerPeriod)
  const { totals, sales, days } = analysis
  const alerts = totals && sales && days ? directorAlerts(totals, sales, days, today) : []

  async function sync() {
    setSyncing(true)
    analysis.refetch()
    const { error } = await refetch()
    setSyncing(false)
    if (error) showError(toFriendlyError(error))
  }

  return (
    <FirstWait above={{ isPending: smsBalance.isPending || branches.isPending }} figures={overview} skeleton={<HomeSkeleton />}>
      {(place) => (
        <>
          <CardBoundary key={place}>
            <SmsBalanceBanner />
          </CardBoundary>
          <DirectorHeader name={name} syncing={syncing} onSync={sync} />
          <OldFigures />
          <NoBranchNotice entry="Savdo" />
          <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
            <CardBoundary>
              <TotalBalanceCard total={chain?.totalAssets} branches={chain?.assetBranches} loading={isLoading} />
            </CardBoundary>
            <CardBoundary>
              <TurnoverCard
                value={holds.period ? data?.turnover : undefined}
                prev={data?.prevTurnover}
                period={period}
                onPeriodChange={setPeriod}
                periodLabel={data?.periodLabel}
                loading={isLoading || overview.isPlaceholderData}
                onRetry={isError && !holds.period && !isFetching ? () => void refetch() : undefined}
              />
            </CardBoundary>
          </div>
          <TodayTiles
            todaySales={holds.today ? chain?.todaySales : undefined}
            todayExpense={holds.today ? chain?.todayExpense : undefined}
            branchCount={chain?.activeBranchCount}
            loading={isLoading}
          />
          {lowerChain ? (
            <SalesTrendChart data={lowerChain.trend} />
          ) : isMissing ? (
            <FailedCard onRetry={() => void refetch()} />
          ) : (
            <ChartSkeleton />
          )}
          <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
            {lowerPeriod ? <BranchCompareChart branches={lowerPeriod.branches} /> : (isLoading || holds.period) && <ChartSkeleton />}
            {lowerChain && holds.today ? (
              <CashSplitDonut sales={lowerChain.todaySales} expense={lowerChain.todayExpense} />
            ) : (
              (isLoading || holds.today) && <ChartSkeleton />
            )}
          </div>
          <Unfolding isShown={alerts.length > 0}>
            <DashboardAlerts alerts={alerts} />
          </Unfolding>
          <CardBoundary>
            <PendingRequestsWidget />
          </CardBoundary>

          <SectionHeader title="Filiallar" description="Qoldiq, savdo, reyting va menejerlar" module="branches" />
          <CardBoundary>
            {lowerChain ? (
              <BranchCardList branches={lowestPeriod?.branches ?? lowerChain.branches} hasSales={lowestPeriod !== undefined} />
            ) : isMissing ? (
              <FailedCard onRetry={() => void refetch()} />
            ) : (
              <ListSkeleton rows={3} />
            )}
          </CardBoundary>
          <CardBoundary>
            <QuickModulesSheet role={ROLE} />
          </CardBoundary>

          <Button variant="outline" aria-expanded={isAnalysisOpen} onClick={() => setIsAnalysisOpen(!isAnalysisOpen)}>
            Batafsil tahlil
            <ChevronDown aria-hidden className={`transition-transform ${isAnalysisOpen ? 'rotate-180' : ''}`} />
          </Button>
          {isAnalysisOpen && <DetailedAnalysis analysis={analysis} syncing={syncing} onSync={sync} />}
          <LeaveDecisionPopup request={leave.request} onClose={leave.close} currentUserId={user?.id ?? ''} />
        </>
      )}
    </FirstWait>
  )
}

const DASHBOARD_KEYS = [['dashboard']] as const

function useLiveFigures() {
  useRealtimeTable('sales', [])
  useRealtimeTable('expenses', [])
  useRealtimeTable('supplier_transactions', [])
  useRealtimeTable('motivation_payouts', [])
  // These have no reads of their own that a change would refresh.
  useRealtimeTable('employee_loans', DASHBOARD_KEYS)
  useRealtimeTable('srog_sales', DASHBOARD_KEYS)
  useRealtimeTable('customer_returns', DASHBOARD_KEYS)
  useRealtimeTable('branch_assets', DASHBOARD_KEYS)
  useCashLedgerLive()
}
