import type { ReactNode } from 'react'
import { Card } from './Card'

type ChartCardProps = {
  title: string
  /** At the right of the title. */
  detail?: ReactNode
  /** Stands in for the chart when there is nothing to draw. */
  empty?: string | false | undefined
  children: ReactNode
}

export function ChartCard({ title, detail, empty, children }: ChartCardProps) {
  return (
    <Card className="grid grid-cols-1 content-start gap-3">
      <div className="flex flex-wrap items-baseline justify-between gap-x-3">
        <h2>{title}</h2>
        {detail && <span className="text-ink-3 text-sm">{detail}</span>}
      </div>
      {empty ? <p className="grid min-h-20 place-items-center text-center text-ink-3">{empty}</p> : children}
    </Card>
  )
}
