import type { ReactNode } from 'react'
import { fmtSom } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { Skeleton } from '#/core/ui/Skeleton'

/** Money in and out, as all lists of the second cash write it. Nothing has no sign. */
export const plus = (amount: number) => withSign('+', amount)
export const minus = (amount: number) => withSign('−', amount)
const withSign = (sign: string, amount: number) => (Math.round(amount) === 0 ? '' : sign) + fmtSom(amount)

function inkOf(value: string) {
  if (/^\D*0\D*$/.test(value)) return 'text-ink-3' // nothing came, nothing went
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
      {/* A sum that fills the line may still put its unit below. */}
      <dd className={classes('ml-auto text-right font-semibold', isTotal && 'font-bold text-lg', ink)}>{value}</dd>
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

/** Holds the place of that many rows. */
export function WaitingRows({ count }: { count: number }) {
  return (
    <div role="status" aria-label="Yuklanmoqda">
      {[...Array(count).keys()].map((row) => (
        <div key={row} className="flex h-[43px] items-center justify-between border-t first:border-t-0">
          <Skeleton className="h-4 w-1/3" />
          <Skeleton className="h-4 w-1/4" />
        </div>
      ))}
    </div>
  )
}
