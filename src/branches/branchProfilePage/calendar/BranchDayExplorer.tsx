import { useQuery } from '@tanstack/react-query'
import {
  Banknote,
  ChevronRight,
  CreditCard,
  Gift,
  HandCoins,
  Landmark,
  type LucideIcon,
  PiggyBank,
  Receipt,
  Smartphone,
  Stethoscope,
  TrendingDown,
  TrendingUp,
  Truck,
  Wallet,
} from 'lucide-react'
import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { tashkentTime } from '#/core/tashkent'
import { BackButton } from '#/core/ui/BackButton'
import { EmptyState } from '#/core/ui/EmptyState'
import { Figure } from '#/core/ui/Figure'
import { ListRow, Tile } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { describeTurnover } from '#/finance/financeTotals'
import { branchDayQuery } from './branchDay'
import { longDay } from './calendarRules'
import { buildDayFlowCategories, type DayFlowCategory, dayTurnover } from './dayFlow'

const ICONS: Readonly<Record<string, LucideIcon>> = {
  naxt: Banknote,
  humo: CreditCard,
  uzkard: CreditCard,
  click: Smartphone,
  qora_kassa: PiggyBank,
  uyga_pul: Wallet,
  ortiqcha_summa: Banknote,
  client_debt: HandCoins,
  supplier: Truck,
  doctor_bonus: Stethoscope,
  motiv_payout: Gift,
  motiv_sales: Gift,
  inkassatsiya: Landmark,
}
const SIGNS = { in: '+', out: '−', neutral: '' }
const INKS = { in: 'amount text-success', out: 'amount text-destructive', neutral: 'amount' }

type BranchDayExplorerProps = { branchId: string; date: DayKey; onBack?: () => void }

/** Where the money of one branch went on one day; a tap on a kind lists its single operations. */
export function BranchDayExplorer({ branchId, date, onBack }: BranchDayExplorerProps) {
  const day = useQuery(branchDayQuery(branchId, date))
  const [chosenKey, setChosenKey] = useState<string>()
  return (
    <Loaded query={day}>
      {(records) => {
        const categories = buildDayFlowCategories(records)
        const chosen = categories.find(({ key }) => key === chosenKey)
        if (chosen) return <Operations category={chosen} onBack={() => setChosenKey(undefined)} />
        return (
          <div className="grid gap-3">
            {onBack && <BackButton label="Kalendarga" onClick={onBack} />}
            <div className="tone-primary rounded-card p-4">
              <p className="text-sm">Jami savdo aylanmasi</p>
              <Figure value={fmtSom(dayTurnover(date, records.sales, categories))} size="hero" className="text-ink" />
              <p className="text-sm">{longDay(date)}</p>
              <p className="text-xs">{describeTurnover(date)}</p>
            </div>
            {categories.length === 0 && <EmptyState title="Ushbu kuni operatsiyalar mavjud emas" />}
            <div>
              {categories.map((category) => (
                <CategoryRow key={category.key} category={category} onClick={() => setChosenKey(category.key)} />
              ))}
            </div>
          </div>
        )
      }}
    </Loaded>
  )
}

const Sum = ({ direction, amount }: { direction: DayFlowCategory['direction']; amount: number }) => (
  <span className={INKS[direction]}>
    {SIGNS[direction]}
    {fmtSom(amount)}
  </span>
)

function CategoryRow({ category, onClick }: { category: DayFlowCategory; onClick: () => void }) {
  const { key, label, direction, total, txns } = category
  const Icon = ICONS[key] ?? Receipt
  const Arrow = direction === 'in' ? TrendingUp : TrendingDown
  return (
    <ListRow
      onClick={onClick}
      start={
        <Tile className="tone-primary">
          <Icon />
        </Tile>
      }
      title={label}
      detail={
        <span className="flex items-center gap-1.5">
          {txns.length} ta {direction !== 'neutral' && <Arrow aria-hidden className="size-4" />}
        </span>
      }
      end={
        <span className="flex items-center gap-1">
          <Sum direction={direction} amount={total} />
          <ChevronRight aria-hidden className="size-4 text-ink-3" />
        </span>
      }
    />
  )
}

function Operations({ category, onBack }: { category: DayFlowCategory; onBack: () => void }) {
  const { label, direction, total, txns } = category
  const newestFirst = txns.toSorted((one, other) => Date.parse(other.time) - Date.parse(one.time))
  return (
    <div className="grid gap-3">
      <BackButton label="Orqaga" onClick={onBack} />
      <div className="flex flex-wrap items-baseline justify-between gap-x-4 font-bold text-lg">
        <h3>{label}</h3>
        <Sum direction={direction} amount={total} />
      </div>
      <p className="text-ink-3 text-sm">{txns.length} ta operatsiya</p>
      <div>
        {newestFirst.map(({ id, time, actor, amount, note, extra }) => (
          <ListRow
            key={id}
            title={actor || '—'}
            detail={[tashkentTime(time), extra, note && `"${note}"`].filter(Boolean).join(' · ')}
            end={<Sum direction={direction} amount={amount} />}
          />
        ))}
      </div>
    </div>
  )
}
