import { ChevronDown } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { Amount } from '#/core/ui/Amount'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { describeIncome, INCOME_PARTS, isAfterCutover, NOT_IN_PROFIT, UNTIL_CUTOVER } from '#/finance/financeTotals'
import type { Analysis } from './useAnalysis'

/** What a figure shows until it is there. */
export type Missing = { hasFailed: boolean }
export const orMissing = (value: number | undefined, { hasFailed }: Missing) => value ?? (hasFailed ? '—' : undefined)

/** What the period has earned, spent and left over. */
export function FinanceCards({ analysis }: { analysis: Analysis }) {
  const { totals, days, ustama, expenseGroups = [] } = analysis
  const [isOpen, setIsOpen] = useState(false)
  const figure = (value: number | undefined) => orMissing(value, analysis)
  const profit = totals?.sofFoyda
  const besideProfit = `Foydaga ta'sir qilmaydi${days && !isAfterCutover(days.from) ? ` · ${UNTIL_CUTOVER} aylanmaga kiradi` : ''}`
  return (
    <div className="tiles tiles-1 sm:tiles-2">
      <FinanceCard
        label="Daromad"
        value={figure(totals?.daromad)}
        caption={[INCOME_PARTS, describeIncome(totals?.daromad ?? 0)].filter(Boolean).join('. ')}
      />
      <Card className="stat-card p-0">
        <button
          type="button"
          aria-expanded={isOpen}
          onClick={() => setIsOpen(!isOpen)}
          className="block w-full px-4 py-3 text-left -outline-offset-2 active:bg-sunken"
        >
          <FinanceFigure
            label={
              <>
                Sof xarajat
                <ChevronDown
                  aria-hidden
                  className={classes('ml-1 inline size-4.5 text-ink-3 transition-transform', isOpen && 'rotate-180')}
                />
              </>
            }
            value={figure(totals?.xarajat)}
            caption="Ijara, kommunal, transport, ops (foydani kamaytiradi)"
          />
        </button>
        {isOpen && totals && (
          <ul className="border-t px-4 py-1">
            {expenseGroups.length === 0 && <li className="py-2.5 text-ink-3">Sof xarajat topilmadi</li>}
            {expenseGroups.map(({ category, items, total }) => (
              <li key={category} className="flex flex-wrap items-baseline justify-between gap-x-3 border-t py-2.5 first:border-t-0">
                <span className="wrap-anywhere min-w-0">
                  {category} <span className="text-ink-3 text-sm">{items.length} ta yozuv</span>
                </span>
                <Amount value={total} unit="so'm" className="ml-auto font-semibold" />
              </li>
            ))}
          </ul>
        )}
      </Card>
      <FinanceCard label="Postavshikka to'lov" value={figure(totals?.supplierPayments)} caption={besideProfit} />
      <FinanceCard label="Shifokor bonusi" value={figure(totals?.doctorBonus)} caption={besideProfit} />
      <FinanceCard label="Xodim qarzi" value={figure(totals?.loan)} caption="Foydaga ta'sir qilmaydi" />
      <FinanceCard
        label="Sof foyda"
        value={figure(profit)}
        caption={`= Yalpi foyda (o'rtacha ustama ${ustama === undefined ? '…' : Math.round(ustama * 10) / 10}%) − xarajat. ${NOT_IN_PROFIT}`}
        tone={profit === undefined ? undefined : profit >= 0 ? 'text-success' : 'text-destructive'}
      />
    </div>
  )
}

type FinanceFigureProps = { label: ReactNode; value: number | string | undefined; caption: string; tone?: string }

const FinanceCard = (props: FinanceFigureProps) => (
  <Card className="stat-card px-4 py-3">
    <FinanceFigure {...props} />
  </Card>
)

function FinanceFigure({ label, value, caption, tone }: FinanceFigureProps) {
  return (
    <>
      <span className={classes('flex flex-wrap items-baseline gap-x-3', tone)}>
        <span className="font-semibold">{label}</span>
        <Figure value={value} className="flex-1 basis-32 text-right" />
      </span>
      <span className="block text-ink-3 text-xs">{caption}</span>
    </>
  )
}
