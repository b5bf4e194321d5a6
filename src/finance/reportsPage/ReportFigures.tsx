import { Banknote, HandCoins, PiggyBank, Receipt, TrendingUp, Wallet } from 'lucide-react'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { StatCard } from '#/core/ui/StatCard'
import { describeTurnover, type FinanceTotals, NOT_IN_PROFIT } from '../financeTotals'

type ReportFiguresProps = { from: DayKey; figures?: FinanceTotals; supplierDebt?: number }

/** What the period comes to, and how the money came in. Without figures they are on their way. */
export function ReportFigures({ from, figures, supplierDebt }: ReportFiguresProps) {
  const som = (amount?: number) => (amount === undefined ? '...' : `${formatUz(amount)} so'm`)
  const result = figures && (figures.netProfit < 0 ? 'destructive' : 'success')
  return (
    <>
      <div className="tiles md:tiles-3">
        <StatCard
          title="Jami savdo"
          value={som(figures?.turnover)}
          icon={Wallet}
          detail={describeTurnover(from)}
          className="max-md:basis-full"
        />
        <StatCard title="Daromad" value={som(figures?.daromad)} icon={Banknote} color="success" />
        <StatCard title="Xarajatlar" value={som(figures?.realExpense)} icon={Receipt} color="destructive" />
        <StatCard title="Sof foyda" value={som(figures?.netProfit)} icon={TrendingUp} color={result} detail={NOT_IN_PROFIT} isMain />
        <StatCard title="Qora kassa" value={som(figures?.qoraKassa)} icon={PiggyBank} color="warning" />
        <StatCard title="Direktor chiqimi" value={som(figures?.directorExpense)} icon={HandCoins} color="warning" />
      </div>
      <div className="tiles sm:tiles-3 lg:tiles-4">
        <ChannelTile label="Bank naqt puli" amount={figures?.naxt} />
        <ChannelTile label="Humo" amount={figures?.humo} />
        <ChannelTile label="UzCard" amount={figures?.uzkard} />
        <ChannelTile label="Click" amount={figures?.click} />
        <ChannelTile label="Terminal (POS)" amount={figures?.terminal} />
        <ChannelTile label="Ikkinchi kassa" amount={figures?.uygaPul} />
        <ChannelTile label="Past. qarz" amount={supplierDebt} ink="text-destructive" />
      </div>
    </>
  )
}

const ChannelTile = ({ label, amount, ink }: { label: string; amount?: number; ink?: string }) => (
  <StatCard title={label} value={amount ?? '...'} className={ink} isLow />
)
