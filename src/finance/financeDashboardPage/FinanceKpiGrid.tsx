import { Banknote, type LucideIcon, Minus, Percent, PiggyBank, Receipt, TrendingUp } from 'lucide-react'
import { fmtSom } from '#/core/numberFormat'
import { Change } from '#/core/ui/Change'
import { StatCard } from '#/core/ui/StatCard'
import { ustamaMarginRate } from '#/sales/ustama'
import { NOT_IN_PROFIT } from '../financeTotals'
import type { DashboardTotals } from './dashboardFigures'
import { percentChange } from './percentChange'

const inPercent = (value: number) => `${value.toFixed(1)}%`

/** The figures that the period is judged by, each against the period before. */
export function FinanceKpiGrid({ current, previous }: { current: DashboardTotals; previous: DashboardTotals }) {
  const { ustama, netProfit } = current
  const markup = `Ustama ${Math.round(ustama * 10) / 10}% → aylanmaning ${inPercent(ustamaMarginRate(ustama) * 100)}`
  const card = (key: 'turnover' | 'grossProfit' | 'expense' | 'netProfit' | 'marginPct') => ({
    value: key === 'marginPct' ? inPercent(current[key]) : fmtSom(current[key]),
    percent: percentChange(current[key], previous[key]),
  })
  return (
    <div className="tiles lg:tiles-5">
      <FinanceKpiCard {...card('turnover')} label="Jami aylanma" icon={Banknote} isMain />
      <FinanceKpiCard {...card('grossProfit')} label="Yalpi foyda" icon={TrendingUp} subText={markup} />
      <FinanceKpiCard {...card('expense')} label="Xarajat" icon={Receipt} subText="Faqat sof xarajatlar" isCost />
      <FinanceKpiCard
        {...card('netProfit')}
        label="Sof foyda"
        icon={PiggyBank}
        color={netProfit >= 0 ? 'success' : 'destructive'}
        subText={`Yalpi foyda − Xarajat. ${NOT_IN_PROFIT}`}
      />
      <FinanceKpiCard {...card('marginPct')} label="Marjinal" icon={Percent} />
    </div>
  )
}

type FinanceKpiCardProps = {
  label: string
  value: string
  percent: number | undefined
  icon: LucideIcon
  color?: 'success' | 'destructive'
  subText?: string
  isCost?: boolean
  isMain?: boolean
}

function FinanceKpiCard({ label, value, percent, icon, color, subText, isCost, isMain }: FinanceKpiCardProps) {
  return (
    <StatCard title={label} value={value} icon={icon} color={color} isMain={isMain}>
      {subText && <span className="text-ink-3 text-xs">{subText}</span>}
      {percent === undefined ? (
        <span className="flex items-center gap-1 text-ink-3 text-xs">
          <Minus aria-hidden size={16} /> Oldingi davr yo'q
        </span>
      ) : (
        <Change percent={percent} comparedWith="oldingi davrga nisbatan" isCost={isCost} />
      )}
    </StatCard>
  )
}
