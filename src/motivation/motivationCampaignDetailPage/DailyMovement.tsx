import { dayAndMonth } from '#/core/days'
import { Card } from '#/core/ui/Card'
import { LineChart } from '#/core/ui/LineChart'
import { formatBonus } from '../bonusFigures'
import type { DailyPoint } from './campaignHistory'

/** How many units were sold and returned on which day. */
export function DailyMovement({ points }: { points: readonly DailyPoint[] }) {
  return (
    <Card className="grid content-start gap-2">
      <h2>Kunlik harakat</h2>
      {points.length === 0 ? (
        <p className="py-6 text-center text-ink-3">Sotuv yo'q</p>
      ) : (
        <LineChart
          labels={points.map(({ sana }) => dayAndMonth(sana))}
          series={[
            { name: 'Sotildi', values: points.map(({ sotildi }) => sotildi) },
            { name: 'Qaytarildi', values: points.map(({ qaytarildi }) => qaytarildi), color: 'var(--color-warning)' },
          ]}
          formatAxis={(units) => (Number.isInteger(units) ? formatBonus(units) : '')}
          formatValue={formatBonus}
        />
      )}
    </Card>
  )
}
