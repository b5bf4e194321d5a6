import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { ChartCard } from '#/core/ui/ChartCard'
import { DonutChart } from '#/core/ui/DonutChart'
import { Figure } from '#/core/ui/Figure'
import type { PaymentMixEntry } from './dashboardFigures'

/** All channels, also those without takings. */
export function PaymentMixChart({ mix }: { mix: readonly PaymentMixEntry[] }) {
  const total = sumMoney(mix.map(({ amount }) => Math.max(0, amount)))
  return (
    <ChartCard title="To'lov turlari" detail="Kanallar bo'yicha ulush" empty={total === 0 && "Ma'lumot yo'q"}>
      <DonutChart slices={mix.map(({ label, amount }) => ({ name: label, value: amount }))} formatValue={fmtSom}>
        Jami
        <Figure value={Math.round(total)} unit="" size="ring" className="text-ink" />
        so'm
      </DonutChart>
    </ChartCard>
  )
}
