import { useState } from 'react'
import { useNavigate, useParams } from 'react-router'
import { hasPageBehind } from '#/core/hasPageBehind'
import { formatUz } from '#/core/numberFormat'
import { branchChoices, useBranches } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Badge } from '#/core/ui/Badge'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { FilterBar } from '#/core/ui/FilterBar'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { useToday } from '#/core/useToday'
import { CollectionStatusWidget } from '#/sales/CollectionStatusWidget'
import { AnalyticsPeriodChips } from './paymentTypeAnalyticsPage/AnalyticsPeriodChips'
import { type AnalyticsPeriod, periodRange } from './paymentTypeAnalyticsPage/analyticsFigures'
import { ChannelBalance } from './paymentTypeAnalyticsPage/ChannelBalance'
import { ChannelTile } from './paymentTypeAnalyticsPage/ChannelTile'
import { PeriodAnalysis } from './paymentTypeAnalyticsPage/PeriodAnalysis'
import { PAYMENT_TYPES, toPaymentTypeKey } from './paymentTypeAnalyticsPage/paymentTypes'
import { MOST_SALES, usePaymentTypeSales } from './paymentTypeAnalyticsPage/usePaymentTypeSales'

/** What one payment channel brought in over the last year. */
export function PaymentTypeAnalyticsPage() {
  const key = toPaymentTypeKey(useParams().type)
  const channel = PAYMENT_TYPES[key]
  const navigate = useNavigate()
  const today = useToday()
  const { profile } = useAuth()
  const isForDirector = isDirector(profile?.role)
  const ownBranch = isForDirector ? null : (profile?.branch_id ?? null)
  const { data: branches = [] } = useBranches()
  const [period, setPeriod] = useState<AnalyticsPeriod>('month')
  const [branch, setBranch] = useState('all')
  const sales = usePaymentTypeSales(key, ownBranch)

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title={
          <span className="flex items-center gap-3">
            <ChannelTile channel={channel} />
            <span className="min-w-0">{channel.label} — Moliyaviy analitika</span>
          </span>
        }
        detail={
          <span className="block pl-13">{isForDirector ? 'Enterprise Business Intelligence' : 'Filial darajasidagi BI markazi'}</span>
        }
        action={
          <Badge tone="success" className="max-md:hidden">
            Live
          </Badge>
        }
        onBack={() => (hasPageBehind() ? navigate(-1) : navigate('/', { replace: true }))}
      />
      <Loaded query={sales} waiting={<FiguresSkeleton />}>
        {(all) => {
          const shown = branch === 'all' ? all : all.filter(({ branch_id }) => branch_id === branch)
          return (
            <>
              <ChannelBalance sales={shown} today={today} />
              {all.length >= MOST_SALES && (
                <p className="text-ink-3 text-sm">Faqat eng yangi {formatUz(MOST_SALES)} ta yozuv hisoblangan</p>
              )}
              {key !== 'humo' && key !== 'uzcard' && (
                <CollectionStatusWidget variant="dark" paymentType={key} branchId={ownBranch ?? (branch === 'all' ? undefined : branch)} />
              )}
              <AnalyticsPeriodChips period={period} onChange={setPeriod} />
              {isForDirector && branches.length > 1 && (
                <FilterBar
                  filters={[
                    {
                      label: 'Filial',
                      value: branch,
                      onChange: setBranch,
                      options: branchChoices(branches),
                    },
                  ]}
                />
              )}
              <PeriodAnalysis
                channel={channel}
                sales={shown}
                range={periodRange(period, today)}
                today={today}
                isForDirector={isForDirector}
              />
            </>
          )
        }}
      </Loaded>
    </div>
  )
}
