import { useState } from 'react'
import { toFriendlyError } from '#/core/backend/errors'
import { rangeInWords } from '#/core/days'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { BranchComparisonPanel } from './financeDashboardPage/BranchComparisonPanel'
import { FinanceFilterBar } from './financeDashboardPage/FinanceFilterBar'
import { FinanceKpiGrid } from './financeDashboardPage/FinanceKpiGrid'
import { FinancePeriodChips } from './financeDashboardPage/FinancePeriodChips'
import { FinanceTrendChart } from './financeDashboardPage/FinanceTrendChart'
import {
  ALL_PAYMENT_TYPES,
  branchLabel,
  type FinancePeriod,
  financePeriodDays,
  financePeriodLabel,
} from './financeDashboardPage/financeFilter'
import { GoodsAndSalesCards } from './financeDashboardPage/GoodsAndSalesCards'
import { PaymentMixChart } from './financeDashboardPage/PaymentMixChart'
import { useCurrentBranches, useFinanceDashboard } from './financeDashboardPage/useFinanceDashboard'
import { isAfterCutover, UNTIL_CUTOVER } from './financeTotals'

/** The money of a period beside that of the one before. */
export function FinanceDashboardPage() {
  const today = useToday()
  const [period, setPeriod] = useState<FinancePeriod>({ preset: 'month' })
  const [branchIds, setBranchIds] = useState<readonly string[]>([])
  const [paymentTypes, setPaymentTypes] = useState(ALL_PAYMENT_TYPES)
  const branches = useCurrentBranches()
  const days = financePeriodDays(period, today)
  const dashboard = useFinanceDashboard({ startDate: days.from, endDate: days.to, branchIds, paymentTypes })

  /** The figures of before stay on the screen when it fails: they must not pass for new ones. */
  async function refresh() {
    const { error } = await dashboard.refetch()
    if (error) showError(toFriendlyError(error))
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <PageHeader
        title="Moliyaviy Boshqaruv"
        beside={<ModuleGuideButton moduleKey="finance" />}
        detail="Korxonaning bank darajasidagi moliyaviy holati"
      />
      <FinancePeriodChips period={period} days={days} onChange={setPeriod} />
      <FinanceFilterBar
        branches={branches}
        branchIds={branchIds}
        onBranchIds={setBranchIds}
        paymentTypes={paymentTypes}
        onPaymentTypes={setPaymentTypes}
        onRefresh={() => void refresh()}
        isFetching={dashboard.isFetching}
      />
      <p className="text-ink-3 text-sm">{rangeInWords(days)}</p>
      <Loaded query={dashboard} waiting={<FiguresSkeleton />}>
        {({ current, previous, trend, paymentMix, branches: rows }) => (
          <>
            <GoodsAndSalesCards
              current={current}
              previous={previous}
              scope={`${financePeriodLabel(period)} · ${branchLabel(branchIds, branches)}`}
            />
            <FinanceKpiGrid current={current} previous={previous} />
            <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
              <FinanceTrendChart trend={trend} />
              <PaymentMixChart mix={paymentMix} />
            </div>
            <BranchComparisonPanel rows={rows} />
            <p className="text-ink-3 text-xs">
              Jami aylanma = Naqd + HUMO + UZCARD + Click + Ikkinchi kassa + Ortiqcha summa.{' '}
              {!isAfterCutover(days.from) &&
                `${UNTIL_CUTOVER} + Qora kassa + Xarajat + Oylik + Distribyutor to'lovi + Shifokor bonusi + Motivatsiya + Muddati yaqin tovarlar. `}
              Yalpi foyda = Aylanma × ustama ÷ (100 + ustama) — ustama tovar kirimlaridan o'rtacha olinadi (standart 20% → 16,7%). Sof foyda
              = Yalpi foyda − Xarajat. Foydadan qaytarilgan tovar ustamasi ham ayrilgan. Xodim oyliklari, qarzlari va direktordan to'langan
              pullar bu hisobga qo'shilmagan.
            </p>
          </>
        )}
      </Loaded>
    </div>
  )
}
