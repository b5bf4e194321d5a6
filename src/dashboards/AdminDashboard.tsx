import { usePrefetchQuery } from '@tanstack/react-query'
import { ChevronDown } from 'lucide-react'
import { useDeferredValue, useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { sumMoney } from '#/core/money'
import { joinReads } from '#/core/query/joinReads'
import { branchesQuery, useBranches, useProfilesLite } from '#/core/query/referenceData'
import { useReadDaily } from '#/core/query/useReadDaily'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import type { Role } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { CardBoundary } from '#/core/ui/CardBoundary'
import { FirstWait } from '#/core/ui/FirstWait'
import { lateCard } from '#/core/ui/lateCard'
import { OldFigures } from '#/core/ui/OldFigures'
import { showError } from '#/core/ui/toast'
import { Unfolding } from '#/core/ui/Unfolding'
import { SmsBalanceBanner } from '#/messaging/SmsBalanceBanner'
import { smsBalanceQuery, useSmsBalance } from '#/messaging/smsBalance'
import { NoBranchNotice } from '#/sales/NoBranchNotice'
import { useCashLedgerLive } from '#/sales/useCashLedger'
import { BranchSection } from './adminDashboard/BranchSection'
import { DashboardAlerts } from './adminDashboard/DashboardAlerts'
import { DirectorHeader } from './adminDashboard/DirectorHeader'
import { directorAlerts } from './adminDashboard/directorAlerts'
import { Gap, isMissing } from './adminDashboard/Gap'
import { ChartSkeleton, ListSkeleton } from './adminDashboard/skeletons'
import { TodayTiles } from './adminDashboard/TodayTiles'
import { TotalBalanceCard } from './adminDashboard/TotalBalanceCard'
import { TurnoverCard } from './adminDashboard/TurnoverCard'
import { useAnalysis } from './adminDashboard/useAnalysis'
import { useDirectorOverview } from './adminDashboard/useDirectorOverview'
import { describeBranches, isOfNow, type OverviewPeriod, sumReserves, sumTakings } from './directorOverview'
import { HomeSkeleton } from './HomeSkeleton'
import { LeaveDecisionPopup } from './leave/LeaveDecisionPopup'
import { useIncomingLeave } from './leave/useIncomingLeave'
import { QuickModulesSheet } from './quickModules/QuickModulesSheet'
import { PendingRequestsWidget } from './requests/PendingRequestsWidget'
import { useWasTrue } from './useWasTrue'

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
  const overview = useDirectorOverview(period, today)
  const { branches, reserves, turnover, before, trend, expenses, staff } = overview
  // What may stand above the figures is asked for together with them.
  usePrefetchQuery(smsBalanceQuery)
  usePrefetchQuery(branchesQuery)
  const smsBalance = useSmsBalance(true)
  // The figures are asked first.
  const analysis = useAnalysis(today, isAnalysisOpen, useWasTrue(isAnalysisOpen || !turnover.isFetching))
  const leave = useIncomingLeave()
  const knownBranches = useBranches()
  const { user } = useAuth()
  const name = useProfilesLite().data?.find((profile) => profile.user_id === user?.id)?.ism
  useLiveFigures()

  const assets = joinReads({ branches, reserves })
  const todaySales = trend.data?.find(({ date }) => date === today)?.value
  const todayExpense = expenses.data && sumMoney(expenses.data.map(({ miqdor }) => miqdor))
  // What was kept may belong to an earlier month, and the comparison to an earlier day.
  const taken = turnover.data && isOfNow(turnover.data, new Date(`${today}T12:00`)) ? turnover.data : undefined
  const compared = before.data?.to === taken?.to ? before.data : undefined
  const isTurnoverMissing = taken ? !compared && before.isError : turnover.isError
  const retry = () => void joinReads(overview).refetch()
  // What lies below the first screen is drawn after it, so that all of it together does not hold up a slow phone.
  const lowerTrend = useDeferredValue(trend.data)
  const lowerTaken = useDeferredValue(taken)
  const lowerBranches = useDeferredValue(branches.data && describeBranches(branches.data, reserves.data, taken?.takings, staff.data))
  const { totals, sales, days } = analysis
  const alerts = totals && sales && days ? directorAlerts(totals, sales, days, today) : []

  async function sync() {
    setSyncing(true)
    const answers = Promise.all(Object.values(overview).map(({ refetch }) => refetch()))
    analysis.refetch()
    const error = (await answers).find((answer) => answer.error)?.error
    setSyncing(false)
    if (error) showError(toFriendlyError(error))
  }

  return (
    <FirstWait above={{ isPending: smsBalance.isPending || knownBranches.isPending }} figures={turnover} skeleton={<HomeSkeleton />}>
      {(place) => (
        <>
          <CardBoundary key={place}>
            <SmsBalanceBanner />
          </CardBoundary>
          <DirectorHeader name={name} syncing={syncing} onSync={sync} />
          <OldFigures />
          <NoBranchNotice entry="Savdo" />
          <div className="grid grid-cols-1 gap-3 lg:grid-cols-2 lg:*:nth-2:row-span-2">
            <CardBoundary>
              <TotalBalanceCard
                total={assets.data && sumReserves(assets.data.branches, assets.data.reserves)}
                branchCount={branches.data?.length}
                onRetry={isMissing(assets) ? retry : undefined}
              />
            </CardBoundary>
            <CardBoundary>
              <TurnoverCard
                value={taken && sumTakings(taken.takings)}
                prev={compared?.turnover}
                period={period}
                onPeriodChange={setPeriod}
                periodLabel={turnover.data?.label}
                loading={turnover.isPending || turnover.isPlaceholderData}
                onRetry={isTurnoverMissing && !turnover.isFetching && !before.isFetching ? retry : undefined}
              />
            </CardBoundary>
            <TodayTiles
              sales={{ value: todaySales, isLoading: trend.isPending }}
              expense={{ value: todayExpense, isLoading: expenses.isPending }}
              branchCount={{ value: branches.data?.length, isLoading: branches.isPending }}
            />
          </div>
          {lowerTrend ? (
            <SalesTrendChart data={lowerTrend} />
          ) : (
            <Gap read={trend} onRetry={retry}>
              <ChartSkeleton />
            </Gap>
          )}
          <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
            {lowerTaken && lowerBranches ? (
              <BranchCompareChart branches={lowerBranches} />
            ) : (
              (taken || !turnover.data) && (
                <Gap read={joinReads({ turnover, branches })} onRetry={retry}>
                  <ChartSkeleton />
                </Gap>
              )
            )}
            {lowerTrend && todaySales !== undefined && todayExpense !== undefined ? (
              <CashSplitDonut sales={todaySales} expense={todayExpense} />
            ) : (
              !(trend.data && expenses.data) && (
                <Gap read={joinReads({ trend, expenses })} onRetry={retry}>
                  <ChartSkeleton />
                </Gap>
              )
            )}
          </div>
          <Unfolding isShown={alerts.length > 0}>
            <DashboardAlerts alerts={alerts} />
          </Unfolding>
          <CardBoundary>
            <PendingRequestsWidget />
          </CardBoundary>

          <BranchSection branches={lowerBranches} overview={overview} onRetry={retry} />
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
