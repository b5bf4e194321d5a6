import { useQuery } from '@tanstack/react-query'
import { Flag, PackageMinus, PackagePlus, TrendingDown, TrendingUp, Wallet } from 'lucide-react'
import type { DateRange } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { joinReads } from '#/core/query/joinReads'
import { queryKeys } from '#/core/query/queryKeys'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Loaded } from '#/core/ui/Loaded'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { computeFinanceTotals, NOT_IN_PROFIT } from '#/finance/financeTotals'
import { CollectionStatusWidget } from '#/sales/CollectionStatusWidget'
import { CountCashCard } from '#/sales/CountCashCard'
import { useAvgUstama } from '#/sales/useAvgUstama'
import { branchReportQuery, branchReserveQuery, branchTransfersQuery } from './profileQueries'

export function FinanceTab({ branchId, days }: { branchId: string; days: DateRange }) {
  const reserve = useQuery(branchReserveQuery(branchId))
  const report = useQuery(branchReportQuery(branchId, days))
  const ustama = useAvgUstama(days.from, days.to, branchId)
  const transfers = useQuery(branchTransfersQuery(branchId, days))
  useRealtimeTable('branch_assets', [queryKeys.branchAsset(branchId)])
  return (
    <>
      <Loaded query={joinReads({ reserve, report, transfers })} waiting={<TileSkeletons count={5} />}>
        {(read) => {
          const profit = computeFinanceTotals(read.report, ustama).netProfit
          const moved = (type: string) => fmtSom(sumMoney(read.transfers.filter((row) => row.type === type).map(({ amount }) => amount)))
          return (
            <div className="tiles">
              <StatCard title="Boshlang'ich" value={fmtSom(read.reserve.initial_amount)} icon={Flag} />
              <StatCard title="Joriy balans" value={fmtSom(read.reserve.current_balance)} icon={Wallet} />
              <StatCard
                title="Foyda/Zarar"
                value={fmtSom(profit)}
                icon={profit >= 0 ? TrendingUp : TrendingDown}
                color={profit >= 0 ? 'success' : 'destructive'}
                isMain
                detail={NOT_IN_PROFIT}
              />
              <StatCard title="Qabul qilingan" value={moved('transfer_in')} icon={PackagePlus} color="success" />
              <StatCard title="Yuborilgan" value={moved('transfer_out')} icon={PackageMinus} color="warning" />
            </div>
          )
        }}
      </Loaded>
      <CollectionStatusWidget branchId={branchId} />
      <CountCashCard branchId={branchId} />
    </>
  )
}
