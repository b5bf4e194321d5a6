import type { ReactNode } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { MoneyText } from '#/core/ui/MoneyText'

type SummaryProps = {
  /** What the amount is made of. */
  lines?: readonly { label: string; value: ReactNode }[]
  label: string
  amount: number
  /** What happens to the money. */
  note?: string
}

/** What will be written, above the buttons of a form. */
export function Summary({ lines = [], label, amount, note }: SummaryProps) {
  return (
    <div className="card grid gap-2 bg-primary-soft">
      <dl className="grid gap-2">
        {lines.map((line) => (
          <div key={line.label} className="flex flex-wrap justify-between gap-x-4">
            <dt className="text-ink-2">{line.label}</dt>
            <dd className="amount ml-auto">{line.value}</dd>
          </div>
        ))}
        <div className="flex flex-wrap items-baseline justify-between gap-x-4">
          <dt className="font-semibold">{label}</dt>
          <dd className="ml-auto font-bold text-xl">
            <MoneyText text={fmtSom(amount)} />
          </dd>
        </div>
      </dl>
      {note && <p className="text-ink-2 text-sm">{note}</p>}
    </div>
  )
}
