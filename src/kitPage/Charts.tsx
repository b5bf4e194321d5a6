import { BarChart } from '#/core/ui/BarChart'
import { Card } from '#/core/ui/Card'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { DonutChart } from '#/core/ui/DonutChart'
import { Figure } from '#/core/ui/Figure'
import { LineChart } from '#/core/ui/LineChart'
import { Section } from './Section'

const DAYS = Array.from({ length: 30 }, (_, index) => `${String(index + 1).padStart(2, '0')}.12`)
const sales = (scale: number) => DAYS.map((_, day) => Math.round(45 + 12 * Math.sin(day * 1.7) + 5 * Math.cos(day * 0.9)) * scale)

const CHANNELS = [
  { name: 'Bank naqt puli', value: 438_620_000 },
  { name: 'Humo', value: 301_450_000 },
  { name: 'Uzcard', value: 262_380_000 },
  { name: 'Click', value: 158_740_000 },
  { name: 'Qora kassa', value: 47_200_000 },
  { name: 'Ikkinchi kassa', value: 133_790_000 },
]

export function Charts() {
  return (
    <Section title="Grafiklar">
      <Card>
        <h3 className="mb-2 text-lg">Savdo trendi · 30 kun</h3>
        <LineChart isFilled labels={DAYS} series={[{ name: 'Savdo', values: sales(1_000_000) }]} />
      </Card>
      <Card>
        <h3 className="mb-2 text-lg">Qarzlar</h3>
        <LineChart
          labels={DAYS.map((_, index) => String(index + 1))}
          formatLabel={(day) => `Kun ${day}`}
          series={[
            {
              name: 'Yangi qarz',
              color: 'var(--color-destructive)',
              values: sales(900_000).map((value, day) => (day < 20 ? value : null)),
            },
            { name: "Yig'ilgan", color: 'var(--color-success)', values: sales(600_000).toReversed() },
          ]}
        />
      </Card>
      <Card>
        <h3 className="mb-2 text-lg">Filiallar taqqoslash</h3>
        <BarChart
          labels={['Chilonzor', 'Yunusobod', 'Sergeli', 'Mirzo Ul…', 'Olmazor']}
          series={[
            { name: 'Aylanma', values: [586, 412, 380, 214, 96].map((value) => value * 1_000_000) },
            { name: 'Foyda', values: [81, 66, 42, 12, -18].map((value) => value * 1_000_000) },
          ]}
        />
      </Card>
      <Card>
        <h3 className="mb-2 text-lg">Oxirgi 12 oy oyligi</h3>
        <BarChart
          height={150}
          labels={SHORT_MONTH_NAMES.map((month) => `${month} '26`)}
          series={[{ name: "To'langan", values: SHORT_MONTH_NAMES.map((_, month) => 4_200_000 + (month % 4) * 350_000) }]}
        />
      </Card>
      <Card>
        <h3 className="mb-2 text-lg">Mahsulotlar bo‘yicha bonus</h3>
        <BarChart
          isLying
          labels={['Insulin', 'Paratsetamol', 'Vitamin D3', 'Nurofen']}
          series={[{ name: 'Bonus', values: [840_000, 512_000, 250_000, 96_000] }]}
        />
      </Card>
      <Card>
        <h3 className="mb-2 text-lg">To‘lov turlari</h3>
        <DonutChart slices={CHANNELS}>
          Jami
          <Figure value={1_342_180_000} unit="" size="ring" className="text-ink" />
          so'm
        </DonutChart>
      </Card>
    </Section>
  )
}
