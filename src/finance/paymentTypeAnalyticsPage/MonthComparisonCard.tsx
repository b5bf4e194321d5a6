import { useState } from 'react'
import type { DayKey } from '#/core/days'
import { formatShortAmount } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { ChartCard } from '#/core/ui/ChartCard'
import { type MonthComparison, monthInWords } from './analyticsFigures'
import { MonthPicker } from './MonthPicker'

type MonthComparisonCardProps = {
  months: MonthComparison
  onMonthA: (month: DayKey) => void
  onMonthB: (month: DayKey) => void
  color: string
}

export function MonthComparisonCard({ months, onMonthA, onMonthB, color }: MonthComparisonCardProps) {
  const [isChoosing, setIsChoosing] = useState(false)
  const { monthA, monthB, a, b, difference, percent } = months
  return (
    <ChartCard
      title="Oy solishtirish"
      detail={
        <Button variant="link" size="small" aria-expanded={isChoosing} className="-my-3 -mr-2" onClick={() => setIsChoosing(!isChoosing)}>
          {isChoosing ? 'Yashirish' : 'Tanlash'}
        </Button>
      }
    >
      {isChoosing && (
        <div className="grid grid-cols-2 gap-2">
          <MonthPicker label="Oy A" month={monthA} onChange={onMonthA} />
          <MonthPicker label="Oy B" month={monthB} onChange={onMonthB} />
        </div>
      )}
      <dl className="grid gap-2">
        <MonthCompareRow month={monthA} total={a} color={color} />
        <MonthCompareRow month={monthB} total={b} color="var(--color-edge)" />
      </dl>
      <p
        className={`flex flex-wrap justify-between gap-x-3 rounded-field px-3 py-2 font-semibold ${percent >= 0 ? 'tone-success' : 'tone-destructive'}`}
      >
        <span>
          {percent >= 0 && '+'}
          {percent.toFixed(1)}%
        </span>
        <span>
          {difference >= 0 && '+'}
          {formatShortAmount(difference)}
        </span>
      </p>
    </ChartCard>
  )
}

function MonthCompareRow({ month, total, color }: { month: DayKey; total: number; color: string }) {
  return (
    <div className="flex items-center gap-2">
      <span aria-hidden className="size-2.5 rounded-full" style={{ background: color }} />
      <dt>{monthInWords(month)}</dt>
      <dd className="ml-auto font-semibold">{formatShortAmount(total)}</dd>
    </div>
  )
}
