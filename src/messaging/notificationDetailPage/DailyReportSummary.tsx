/*
 * Shows one daily report as a set of cards: turnover, incomes, outflow, other sources and the
 * second cash, with a button to the printable report. The raw record is turned into figures once
 * at the top, and the markup below reads those figures alone. `Line` lays out a label with its
 * amount, and `Entries` builds on it for lists whose rows may carry a note. Parts with nothing to
 * show, such as an empty supplier list, are left out.
 */
import { Printer } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { toFreshLink } from '#/core/inAppLink'
import { formatUz } from '#/core/numberFormat'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Figure } from '#/core/ui/Figure'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'
import { type DailyReportData, type DailyReportFigures, dailyReportFigures, dailyReportLink, formatReportDay } from './dailyReportFigures'

/**
 * Each amount is rounded by itself and only for display. Two amounts of 10.4 would appear as 10
 * and 10, while their total of 20.8 appears as 21.
 */
const whole = (amount: number) => formatUz(Math.round(amount))

/** What a branch took in and paid out on a day, as its daily report says. */
export function DailyReportSummary({ data }: { data: DailyReportData }) {
  // Fields of `data` may be missing or of the wrong type, so take new figures from `report` and
  // not from `data` directly.
  const report = dailyReportFigures(data)
  const navigate = useNavigate()
  // The count runs up to a rounded target over 900 ms. Only the turnover is animated; the other
  // amounts stand at once.
  const turnover = useAnimatedNumber(Math.round(report.turnover), { durationMs: 900, restarts: true })
  // `left` can be negative. It is then printed as a minus sign followed by its absolute value, in
  // the destructive colour: −65000 is formatted as 65000 with the sign put before it. `incomes`
  // and the second cash rows use their labels as React keys, so labels must differ within each of
  // these lists.
  const { incomes, outflow, expenses, suppliers, offBook, otherSources, left } = report
  return (
    <div className="grid grid-cols-1 items-start gap-3 md:grid-cols-2">
      <Card className="md:col-span-full">
        <p className="font-semibold wrap-anywhere">
          {report.branchName} · {formatReportDay(report.day)}
        </p>
        <p className="mt-2 text-ink-3 text-sm">Jami savdo aylanmasi</p>
        <Figure value={turnover} size="hero" />
      </Card>
      <Card>
        <h2>Kirimlar</h2>
        <ul className="mt-3 grid gap-3">
          {incomes.map(({ label, amount, share }) => (
            <li key={label}>
              <Line label={label}>
                {whole(amount)} · {share}%
              </Line>
              <ProgressBar percent={share} className="mt-1.5" />
            </li>
          ))}
        </ul>
      </Card>
      <Card>
        <Line label={<h2>Chiqimlar</h2>}>{whole(outflow)} so'm</Line>
        {outflow === 0 && <p className="mt-2 text-ink-3">Chiqim yo'q</p>}
        {expenses.length > 0 && <Entries caption={`Xarajatlar · ${whole(report.expensesTotal)}`} entries={expenses} />}
        {suppliers.length > 0 && <Entries caption={`Distribyutorlar · ${whole(report.suppliersTotal)}`} entries={suppliers} />}
        {offBook > 0 && (
          <div className="mt-3 border-t pt-2.5">
            <Line label="Qora kassa">{whole(offBook)}</Line>
          </div>
        )}
      </Card>
      {otherSources.length > 0 && (
        <Card>
          <h2>
            Boshqa manba <span className="font-normal text-ink-3 text-sm">(hisobga kirmaydi)</span>
          </h2>
          <Entries entries={otherSources} />
        </Card>
      )}
      <Card>
        <h2>Ikkinchi kassa</h2>
        <div className="mt-2 grid gap-2">
          {report.secondCash.map(({ label, amount }) => (
            <Line key={label} label={label}>
              {whole(amount)}
            </Line>
          ))}
        </div>
        <div className="mt-3 border-t pt-3 font-semibold">
          <Line label="Uyga topshirishga qoldi">
            <span className={classes('text-xl', left < 0 && 'text-destructive')}>
              {left < 0 && '−'}
              {whole(Math.abs(left))} so'm
            </span>
          </Line>
        </div>
      </Card>
      <Button className="md:col-span-full" onClick={() => navigate(toFreshLink(dailyReportLink(report)))}>
        <Printer aria-hidden /> Kunlik hisobotni ochish (printer)
      </Button>
    </div>
  )
}

/**
 * `label` takes nodes because the outflow card passes a heading, which is also why its wrapper is
 * a `div` and not a `span`. A long label breaks anywhere, and `ml-auto` keeps the amount at the
 * right edge even when it wraps onto a row of its own.
 */
function Line({ label, children }: { label: ReactNode; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-4">
      <div className="min-w-0 text-ink-2 wrap-anywhere">{label}</div>
      <span className="amount ml-auto font-semibold">{children}</span>
    </div>
  )
}

/**
 * Serves expenses, suppliers and other sources, which share one entry type. The list is not added
 * up here: a total belongs in the caption, and the caller puts it there. Other sources pass no
 * caption since their card has its own heading. Only suppliers are given a `note`, and the
 * paragraph for it appears only when there is text.
 */
function Entries({ caption, entries }: { caption?: string; entries: DailyReportFigures['suppliers'] }) {
  return (
    <div className="mt-3 border-t pt-2.5">
      {caption && <h3 className="text-ink-3 text-sm">{caption}</h3>}
      <ul className="mt-1.5 grid gap-2">
        {entries.map(({ label, amount, note }, position) => (
          // Two entries may be alike in everything.
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          <li key={position}>
            <Line label={label}>{whole(amount)}</Line>
            {note && <p className="text-ink-3 text-sm wrap-anywhere">{note}</p>}
          </li>
        ))}
      </ul>
    </div>
  )
}
