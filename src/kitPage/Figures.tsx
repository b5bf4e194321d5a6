/*
 * Renders the money and number displays of the kit side by side, fed with constants written into
 * the markup instead of loaded data. The values are picked for their extremes: twelve-digit sums,
 * a missing value, a hidden one, zero, a negative and a fraction. Two things change after the
 * first render: the turnover, whose displayed number comes from an animation hook, and the error
 * of one money field, which a button below it switches on. Nothing is reported to the parent, so
 * the section can be mounted anywhere Section works.
 */
import { ShoppingBasket, TrendingUp, Users, Wallet } from 'lucide-react'
import { useState } from 'react'
import { Amount, AmountRow } from '#/core/ui/Amount'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { Change } from '#/core/ui/Change'
import { Disclosure } from '#/core/ui/Disclosure'
import { Figure } from '#/core/ui/Figure'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { HeroCard } from '#/core/ui/HeroCard'
import { ListRow, Tile } from '#/core/ui/ListRow'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { StatCard } from '#/core/ui/StatCard'
import { Table } from '#/core/ui/Table'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { Section } from './Section'

/**
 * No total here is computed, so a changed row means changing its sum by hand. In the amount list 3
 * 940 000 + 5 210 000 gives the 9 150 000 of the total row. In the table the debt column is -12
 * 400 000 + 0 = -12 400 000, and the paid column is 48 000 000 + 7 250 500.5 = 55 250 500.5. The
 * year-to-date card holds its number twice, as the text in value and as the number in amount, and
 * the progress bar repeats its 55 in the label; keep such pairs equal.
 */
export function Figures() {
  // Goes from false to true on the button click and is not set back until the component mounts
  // again. While it is false, the expression isRefused && text yields false, so the field receives
  // no message; afterwards it yields the text.
  const [isRefused, setIsRefused] = useState(false)
  // The hero figure takes the hook's current output, not the constant itself, so what it shows
  // follows the hook from render to render. The target stays the same across renders.
  const turnover = useAnimatedNumber(48_620_000)
  // The three row-size figures cover separate cases: a number with its unit blanked, undefined for
  // an amount that is not known, and a real amount marked isHidden. Undefined is not the same case
  // as the 0 in the table below. The money field has a fixed value and an onChange that ignores
  // input, so typing stores nothing. The last branch row gets no onClick, unlike the two above it.
  return (
    <Section title="Raqamlar">
      <HeroCard>
        <div className="flex items-center justify-between gap-3 text-sm">
          <span className="opacity-80">Bugungi aylanma · 6 filial</span>
          <Badge className="bg-white/15 text-white">
            <TrendingUp aria-hidden /> 12,4 %
          </Badge>
        </div>
        <Figure value={turnover} size="hero" className="mt-1" />
      </HeroCard>
      <div className="tiles">
        <StatCard title="Sof foyda" value="174 260 000 so'm" icon={TrendingUp} color="success">
          <Change percent={8.1} comparedWith="oldingi davrga nisbatan" />
        </StatCard>
        <StatCard title="Xarajat" value="1 905 000 so'm" icon={Wallet} color="destructive">
          <Change percent={0.4} comparedWith="oldingi davrga nisbatan" isCost />
        </StatCard>
        <StatCard title="Yil boshidan aylanma" value="128 451 905 000 so'm" amount={128_451_905_000} compact icon={ShoppingBasket} />
        <StatCard title="Davomat" value="3 / 5" icon={Users} color="warning" trend="2 kishi kechikdi" />
        <StatCard title="Qolgan qarz" value="18 200 000 so'm" color="warning" isMain />
      </div>
      <Card className="grid grid-cols-3 gap-3">
        <div className="min-w-0">
          <p className="text-ink-3 text-xs">Keltirilgan</p>
          <Figure value={128_451_905_000} unit="" size="row" />
        </div>
        <div className="min-w-0">
          <p className="text-ink-3 text-xs">To‘langan</p>
          <Figure value={undefined} size="row" />
        </div>
        <div className="min-w-0">
          <p className="text-ink-3 text-xs">Qarz</p>
          <Figure value={4_500_000} size="row" isHidden />
        </div>
      </Card>
      <Card>
        <ProgressBar percent={55} label="55% to‘langan" end="Jami: 4,8 mln" />
      </Card>
      <Disclosure title="Qaytarib olingan tovar" end={<span className="text-destructive">−45 000 so‘m</span>}>
        <Field label="Qaytarilgan summa" error={isRefused && 'Summani kiriting'}>
          <MoneyInput value="" onChange={() => undefined} />
        </Field>
      </Disclosure>
      <Button variant="quiet" onClick={() => setIsRefused(true)}>
        Tekshirish
      </Button>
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
