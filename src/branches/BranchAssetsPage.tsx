import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ArrowLeftRight, Flag, PackageMinus, PackagePlus, Wallet } from 'lucide-react'
import { useState } from 'react'
import { Link } from 'react-router'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import { queryKeys } from '#/core/query/queryKeys'
import { useBranches, useBranchNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { buttonClasses } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FilterChips } from '#/core/ui/FilterChips'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Skeleton } from '#/core/ui/Skeleton'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { useToday } from '#/core/useToday'
import { type AssetAction, storeAssetAction } from './branchAssetsPage/assetActions'
import { BranchAssetActionDialog } from './branchAssetsPage/BranchAssetActionDialog'
import { BranchReserveCard } from './branchAssetsPage/BranchReserveCard'
import { RESERVE_LOG_KEY, reserveLogsQuery, TRANSFER_PREVIEW_KEY } from './branchAssetsPage/reserveLogs'
import { type BranchAssetMetrics, branchMetrics, reserveTotals } from './branchAssetsPage/reserveRules'
import { TransferPreview } from './branchAssetsPage/TransferPreview'
import { RESERVE_PERIODS, type ReservePeriod, reservePeriodDays } from './reserve/reservePeriod'
import { reservesQuery } from './reserve/reserveQueries'

type OpenAction = { action: AssetAction; metrics: BranchAssetMetrics }

/** What the branches own, apart from what they sell. */
export function BranchAssetsPage() {
  const { profile } = useAuth()
  const seesAllBranches = isDirector(profile?.role)
  const ownBranchId = profile?.branch_id ?? ''
  const today = useToday()
  const [period, setPeriod] = useState<ReservePeriod>('month')
  const [historyOf, setHistoryOf] = useState<string>()
  const [opened, setOpened] = useState<OpenAction>()

  const client = useQueryClient()
  const branches = useBranches()
  const reserves = useQuery(reservesQuery)
  const logs = useQuery(reserveLogsQuery(reservePeriodDays(period, today)))
  useRealtimeTable('branch_assets', [queryKeys.branchAssets()])
  useRealtimeTable('branch_asset_logs', [RESERVE_LOG_KEY, TRANSFER_PREVIEW_KEY])

  const { save, isSaving } = useSaveOnce(storeAssetAction, {
    name: 'reserve',
    // A balance can be set anew at any time: the last word counts.
    about: ({ branchId, action, amount }) => [branchId, action, action === 'edit' && amount].join(),
    beside: ['note', 'seen'],
    formerly: ({ branchId, action, amount, note }) => ({ branchId, action, amount, note }),
    open: opened !== undefined,
  })

  const isInScope = (branchId: string) => seesAllBranches || branchId === ownBranchId
  const balanceOf = (branchId: string) => toAmount(reserves.data?.find(({ branch_id }) => branch_id === branchId)?.current_balance)
  const names = useBranchNames()

  return (
    <div className="grid gap-3">
      <PageHeader
        title="Filial Qoldig‘i"
        detail="Filial moliyaviy zaxirasi · savdolardan alohida nazorat"
        action={
          <Link to="/transfers" className={buttonClasses({ variant: 'quiet', size: 'small' })}>
            <ArrowLeftRight aria-hidden /> Transferlar
          </Link>
        }
      />
      <FilterChips sticky label="Davr" value={period} onChange={setPeriod} options={RESERVE_PERIODS} />
      <Loaded query={joinReads({ branches, reserves, logs })} waiting={<PageSkeleton />} failedTitle="Filial qoldiqlari yuklanmadi">
        {(data) => {
          const ownLogs = data.logs.filter(({ branch_id }) => isInScope(branch_id))
          const shown = data.branches.filter(({ id }) => isInScope(id))
          return (
            <>
              <Totals
                {...reserveTotals(
                  shown,
                  data.reserves.filter(({ branch_id }) => isInScope(branch_id)),
                  ownLogs,
                )}
              />
              <h2 className="mt-1">Filiallar bo'yicha</h2>
              {shown.length === 0 && (
                <Card>
                  <EmptyState title="Filial topilmadi" />
                </Card>
              )}
              {branchMetrics(shown, data.reserves, ownLogs).map((metrics) => {
                const { id } = metrics.branch
                return (
                  <BranchReserveCard
                    key={id}
                    metrics={metrics}
                    isDirector={seesAllBranches}
                    onAction={(action) => setOpened({ action, metrics })}
                    operations={historyOf === id ? ownLogs.filter(({ branch_id }) => branch_id === id) : undefined}
                    onToggleOperations={() => setHistoryOf(historyOf === id ? undefined : id)}
                  />
                )
              })}
            </>
          )
        }}
      </Loaded>
      {(seesAllBranches || ownBranchId) && <TransferPreview ownBranchId={seesAllBranches ? undefined : ownBranchId} names={names} />}
      {opened && (
        <BranchAssetActionDialog
          open
          onOpenChange={() => setOpened(undefined)}
          branchId={opened.metrics.branch.id}
          branchName={opened.metrics.branch.nom}
          action={opened.action}
          currentBalance={balanceOf(opened.metrics.branch.id)}
          save={save}
          isSaving={isSaving}
          onSuccess={() => {
            void client.invalidateQueries({ queryKey: queryKeys.branchAssets() })
            void client.invalidateQueries({ queryKey: RESERVE_LOG_KEY })
          }}
        />
      )}
    </div>
  )
}

function Totals({ initial, balance, inClosed, received, sent }: ReturnType<typeof reserveTotals>) {
  return (
    <div className="tiles lg:tiles-4">
      <StatCard title="Boshlang'ich" icon={Flag} value={fmtSom(initial)} />
      <StatCard
        title="Joriy balans"
        icon={Wallet}
        color={balance < 0 ? 'destructive' : 'success'}
        className={balance < 0 ? '[&_.stat-card-figure]:text-destructive' : '[&_.stat-card-figure]:text-success'}
        value={fmtSom(balance)}
        detail={inClosed !== 0 ? `Yopilgan filiallarda: ${fmtSom(inClosed)}` : undefined}
      />
      <StatCard title="Qabul qilingan" icon={PackagePlus} value={fmtSom(received)} />
      <StatCard title="Yuborilgan" icon={PackageMinus} value={fmtSom(sent)} />
    </div>
  )
}

function PageSkeleton() {
  return (
    <>
      <TileSkeletons count={4} className="tiles lg:tiles-4" />
      <Skeleton className="wait-alone h-50 rounded-card" />
    </>
  )
}
