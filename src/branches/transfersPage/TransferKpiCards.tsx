import { hapticTap } from '#/core/haptics'
import { fmtSom } from '#/core/numberFormat'
import { StatCard } from '#/core/ui/StatCard'
import type { TransferFigures, TransferListMode } from './transferLists'

type TransferKpiCardsProps = { figures: TransferFigures; mode: TransferListMode; onMode: (mode: TransferListMode) => void }

/** Each figure also switches the list to what it is made of. */
export function TransferKpiCards({ figures, mode, onMode }: TransferKpiCardsProps) {
  const card = (own: TransferListMode) => ({
    isChosen: mode === own,
    onClick: () => {
      hapticTap()
      onMode(mode === own ? 'all' : own)
    },
    children: mode === own && <span className="font-semibold text-primary text-xs">Faol filtr</span>,
  })
  return (
    <div className="tiles lg:tiles-4">
      <StatCard title="Bugungi transferlar" value={figures.today} {...card('today')} />
      <StatCard title="Jami yuborilgan" value={fmtSom(figures.sent)} {...card('sent')} />
      <StatCard title="Jami qabul qilingan" value={fmtSom(figures.received)} {...card('received')} />
      <StatCard title="Tasdiq kutilmoqda" value={fmtSom(figures.pending)} {...card('pending')} />
    </div>
  )
}
