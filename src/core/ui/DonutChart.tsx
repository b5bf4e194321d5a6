import type { ReactNode } from 'react'
import { formatSum, seriesColor } from './chartRules'
import { LateDrawing } from './LateDrawing'

const RADIUS = 68

type DonutChartProps = {
  slices: readonly { name: string; value: number; color?: string }[]
  /** What the slices are parts of, when some are left out. */
  total?: number
  formatValue?: (value: number) => string
  /** How many decimals the shares have. */
  decimals?: number
  /** Of the ring, in px. */
  thickness?: number
  /** What stands in its middle: a word, and a `Figure` of the size "ring". */
  children?: ReactNode
}

/** A ring with name, share and amount of each slice beside it. */
export function DonutChart({ slices, total: whole, formatValue = formatSum, decimals = 1, thickness = 16, children }: DonutChartProps) {
  const total = whole ?? slices.reduce((sum, { value }) => sum + Math.max(0, value), 0)
  const shares = slices.map((slice, index) => ({
    ...slice,
    color: seriesColor(index, slice.color),
    percent: total > 0 ? (Math.max(0, slice.value) / total) * 100 : 0,
  }))
  return (
    <div className="flex flex-wrap items-center justify-center gap-4">
      <div className="relative shrink-0" style={{ width: 2 * RADIUS, height: 2 * RADIUS }}>
        <LateDrawing>
          {({ RingCanvas }) => (
            <RingCanvas
              values={shares.map(({ percent }) => percent)}
              colors={shares.map(({ color }) => color)}
              hole={100 - (thickness / RADIUS) * 100}
            />
          )}
        </LateDrawing>
        <div className="absolute inset-5.5 flex flex-col justify-center text-center text-ink-3 text-xs">{children}</div>
      </div>
      <ul className="grid min-w-0 flex-1 basis-[17ch] gap-1.5">
        {shares.map(({ name, value, color, percent }) => (
          <li key={`${name} ${color}`} className="grid grid-cols-[auto_1fr_auto] items-center gap-x-2 text-sm/4">
            <span aria-hidden className="size-2.25 rounded-[3px]" style={{ background: color }} />
            <span className="min-w-0 wrap-anywhere">{name}</span>
            <span className="font-semibold">{percent.toFixed(decimals)}%</span>
            <span className="amount col-span-2 col-start-2 text-ink-3 text-xs">{formatValue(value)}</span>
          </li>
        ))}
      </ul>
    </div>
  )
}
