import type { ReactNode } from 'react'
import { formatUz } from '#/core/numberFormat'
import { classes } from './classes'

/** Money, never broken over two lines. */
export function Amount({ value, unit, className }: { value: number; unit?: string; className?: string }) {
  return (
    <span className={classes('amount', value === 0 && 'quiet-zero', className)}>
      {formatUz(value)}
      {unit && <span className="pl-0.5 font-medium text-[0.7em]"> {unit}</span>}
    </span>
  )
}

type AmountRowProps = {
  label: ReactNode
  value: number
  /** What stands in front of the amount: "−" for one that is taken off. */
  sign?: string
  unit?: string
  /** The line that the others lead to. */
  total?: boolean
}

/** One line of a sum in a `dl`: what it is on the left, the amount on the right. */
export function AmountRow({ label, value, sign, unit, total }: AmountRowProps) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-4 border-t py-2.5 first:border-t-0 first:pt-0 last:pb-0">
      <dt className={total ? 'font-semibold' : 'text-ink-3'}>{label}</dt>
      <dd className={classes('amount ml-auto font-bold', total && 'text-xl')}>
        {sign}
        <Amount value={value} unit={unit} />
      </dd>
    </div>
  )
}
