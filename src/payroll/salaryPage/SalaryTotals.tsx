import { ChevronLeft, ChevronRight, CircleCheck, TrendingUp, TriangleAlert, Wallet } from 'lucide-react'
import type { ComponentProps } from 'react'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { StatCard } from '#/core/ui/StatCard'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { addMonths, type YearMonth } from '#/core/ui/yearMonth'
import { SpacedAmount } from '../SpacedAmount'
import type { MonthSalaryTotals } from '../salaryBoard'

export function MonthSwitch({ month, onChange }: { month: YearMonth; onChange: (month: YearMonth) => void }) {
  return (
    <div className="flex min-w-0 flex-[1_1_13rem] items-center justify-between">
      <Button variant="link" size="icon" aria-label="Oldingi oy" onClick={() => onChange(addMonths(month, -1))}>
        <ChevronLeft aria-hidden />
      </Button>
      <h2 aria-live="polite">
        {MONTH_NAMES[month.month]} {month.year}
      </h2>
      <Button variant="link" size="icon" aria-label="Keyingi oy" onClick={() => onChange(addMonths(month, 1))}>
        <ChevronRight aria-hidden />
      </Button>
    </div>
  )
}

/** What the month's wages come to. */
export function SalaryTotals({ totals, onShowUnpaid }: { totals: MonthSalaryTotals; onShowUnpaid: () => void }) {
  const marked = totals.marked > 0 ? ` (${totals.marked} tasi belgilangan)` : ''
  const isOwed = totals.remaining > 0
  return (
    <section className="grid gap-2">
      <div className="tiles md:tiles-4">
        <SummaryTile title="To'lashi kerak" value={totals.due} icon={Wallet} />
        <SummaryTile title="To'langan" value={totals.paid} icon={CircleCheck} color="success" className="text-success" />
        <SummaryTile
          title="Qoldi"
          value={totals.remaining}
          icon={isOwed ? TriangleAlert : CircleCheck}
          color={isOwed ? 'destructive' : 'success'}
          className={isOwed ? 'text-destructive' : 'text-success'}
          onClick={onShowUnpaid}
        />
        <SummaryTile title="Bazadan ortiq" value={totals.overpaid} icon={TrendingUp} color="warning" className="text-warning" />
      </div>
      <Card className="grid gap-2 py-3">
        <ProgressBar percent={totals.percent} color="success" />
        <div className="flex items-start justify-between gap-3">
          <p className="text-ink-3 text-sm">
            Shu oyda tugaydigan {totals.cycles} ta davrdan {totals.fullCount} tasi yopilgan{marked} · summalar so'mda
          </p>
          <b>{totals.percent}%</b>
        </div>
      </Card>
      {totals.prevDebt > 0 && (
        <button type="button" onClick={onShowUnpaid} className="card tone-destructive flex items-center gap-3 border-current/20">
          <TriangleAlert aria-hidden className="size-5 shrink-0" />
          <span>
            Oldingi davrlardan qolgan:{' '}
            <b>
              <SpacedAmount value={totals.prevDebt} />
            </b>{' '}
            so'm, {totals.prevDebtUsers} xodim
          </span>
        </button>
      )}
    </section>
  )
}

/** Its amount runs to a new value. */
function SummaryTile({ value, ...tile }: ComponentProps<typeof StatCard> & { value: number }) {
  return <StatCard {...tile} value={useAnimatedNumber(value, { durationMs: 700, from: value })} />
}
