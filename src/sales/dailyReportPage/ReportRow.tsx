import type { ReactNode } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'

/** Money in and out, as all lists of the second cash write it. */
export const plus = (amount: number) => `+${fmtSom(amount)}`
export const minus = (amount: number) => `−${fmtSom(amount)}`

function inkOf(value: string) {
  if (value.startsWith('+')) return 'text-success'
  return /^[-−]/.test(value) ? 'text-destructive' : undefined
}

type ReportRowProps = {
  label: ReactNode
  value: string
  /** Its colour, which follows from its sign. */
  ink?: string
  detail?: ReactNode
  /** The line that the others lead to. */
  isTotal?: boolean
}

/** One line in the `dl` of a `ReportCard`. */
export function ReportRow({ label, value, ink = inkOf(value), detail, isTotal }: ReportRowProps) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-4 border-t py-2.5 first:border-t-0 first:pt-0 last:pb-0">
      <dt className={classes('min-w-0 grow basis-32 wrap-anywhere', isTotal && 'font-semibold')}>
        {label}
        {detail && <span className="block text-ink-3 text-sm">{detail}</span>}
      </dt>
      <dd className={classes('amount ml-auto font-semibold', isTotal && 'font-bold text-lg', ink)}>{value}</dd>
    </div>
  )
}

type ReportCardProps = { title: string; detail?: string; children: ReactNode }

export function ReportCard({ title, detail, children }: ReportCardProps) {
  return (
    <Card className="grid content-start gap-3">
      <div>
        <h2>{title}</h2>
        {detail && <p className="text-ink-3 text-sm">{detail}</p>}
      </div>
      {children}
    </Card>
  )
}
