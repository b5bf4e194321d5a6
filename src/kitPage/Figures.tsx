import { TrendingDown, TrendingUp } from 'lucide-react'
import { Amount, AmountRow, Figure } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { HeroCard } from '#/core/ui/HeroCard'
import { ListRow, Tile } from '#/core/ui/ListRow'
import { Table } from '#/core/ui/Table'
import { Section } from './Section'

export function Figures() {
  return (
    <Section title="Raqamlar">
      <HeroCard>
        <div className="flex items-center justify-between gap-3 text-sm">
          <span className="opacity-80">Bugungi aylanma · 6 filial</span>
          <Badge className="bg-white/15 text-white">
            <TrendingUp aria-hidden /> 12,4 %
          </Badge>
        </div>
        <Figure value={48_620_000} size={34} className="mt-2" />
      </HeroCard>
      <div className="grid grid-cols-2 gap-3">
        <Card>
          <p className="text-sm text-ink-3">Sof foyda</p>
          <Figure value={6_214_000} unit="" className="mt-1" />
          <p className="mt-1 flex items-center gap-1 font-semibold text-sm text-success">
            <TrendingUp aria-hidden size={16} /> 8,1 %
          </p>
        </Card>
        <Card>
          <p className="text-sm text-ink-3">Yil boshidan aylanma</p>
          <Figure value={128_451_905_000} className="mt-1" />
          <p className="mt-1 flex items-center gap-1 font-semibold text-destructive text-sm">
            <TrendingDown aria-hidden size={16} /> 3,0 %
          </p>
        </Card>
      </div>
      <Card className="p-0">
        <ListRow
          start={<Tile className="bg-primary-soft text-primary">C</Tile>}
          title="Chilonzor"
          detail="Dilnoza K. · 5 xodim ishda"
          end={<Amount value={14_250_000} />}
          onClick={() => undefined}
        />
        <ListRow
          start={<Tile className="bg-gold-soft text-gold-ink">M</Tile>}
          title="Mirzo Ulug‘bek tumani, Buyuk ipak yo‘li ko‘chasidagi tunu kun ishlaydigan dorixona"
          detail="Muhammadyusuf Abdurahmonov · 12 xodim ishda"
          end={<Amount value={1_214_250_000} />}
          onClick={() => undefined}
        />
        <ListRow
          start={<Tile className="bg-destructive-soft text-destructive">S</Tile>}
          title="Sergeli"
          detail={<span className="font-medium text-destructive">Kechagi savdo kiritilmagan</span>}
          end={<Badge tone="destructive">1 kun</Badge>}
        />
      </Card>
      <Card>
        <dl>
          <AmountRow label="Terminallar" value={3_940_000} />
          <AmountRow label="Naqd va Click" value={5_210_000} />
          <AmountRow label="Jami savdo" value={9_150_000} unit="so'm" total />
        </dl>
      </Card>
      <Card className="p-0">
        <Table>
          <thead>
            <tr>
              <th>Yetkazib beruvchi</th>
              <th className="amount">Qarz</th>
              <th className="amount">To‘langan</th>
            </tr>
          </thead>
          <tbody>
            <tr>
              <td>Farm Lyuks Invest</td>
              <td className="amount text-destructive">
                <Amount value={-12_400_000} />
              </td>
              <td className="amount">
                <Amount value={48_000_000} />
              </td>
            </tr>
            <tr>
              <td>Meros</td>
              <td className="amount">
                <Amount value={0} />
              </td>
              <td className="amount">
                <Amount value={7_250_500.5} />
              </td>
            </tr>
          </tbody>
          <tfoot>
            <tr>
              <td>Jami</td>
              <td className="amount">
                <Amount value={-12_400_000} />
              </td>
              <td className="amount">
                <Amount value={55_250_500.5} />
              </td>
            </tr>
          </tfoot>
        </Table>
      </Card>
    </Section>
  )
}
