/*
 * Wraps the canvas chart in everything it cannot say itself: the marked place with its amounts
 * above it, and a hidden table of all figures below. Both read their amounts through the same
 * helper. The marked index goes down to the canvas and a hovered or tapped one comes back through
 * `onMark`, so the words and the mark in the drawing move together. The canvas gets its labels
 * already shortened, while the words and the table use the full ones.
 */
import { useState } from 'react'
import { type ChartProps, type ChartSeries, formatShortSum, formatSum, lineDash, mostTelling, seriesColor } from './chartRules'
import { LateDrawing } from './LateDrawing'

type AxisChartProps = ChartProps & { kind: 'line' | 'area' | 'bars' | 'lyingBars' }

/** What `LineChart` and `BarChart` share: the tapped place in words above the drawing, and all figures for screen readers. */
export function AxisChart({ kind, labels, series, height = 180, ...formats }: AxisChartProps) {
  const { formatAxis = formatShortSum, formatValue = formatSum, formatLabel = String, shortenLabel = String } = formats
  // The label is kept with the index to notice when the data changes under it. At the start
  // `labels[-1]` is undefined, which never equals '', so nothing counts as tapped.
  const [tapped, setTapped] = useState({ index: -1, label: '' })
  const isBar = kind === 'bars' || kind === 'lyingBars'
  // If "Mart" was tapped at index 2 and new data puts "Iyun" there, the tap no longer holds and
  // the mark goes back to `mostTelling`.
  const marked = labels[tapped.index] === tapped.label ? tapped.index : mostTelling(series, isBar)
  // Colours are settled here once, so that the swatches and the canvas, which requires a colour
  // for each series, agree.
  const lines = series.map((line, index) => ({ ...line, color: seriesColor(index, line.color) }))
  const nameOf = (index: number) => formatLabel(labels[index] ?? '')
  const amountAt = (line: ChartSeries, index: number) => {
    // Only a gap or a value absent from a shorter list becomes a dash; 0 is a real amount and is
    // formatted.
    const value = line.values[index] ?? null
    return value === null ? '—' : formatValue(value)
  }

  return (
    <div className="grid gap-2">
      <div className="text-sm">
        {lines.length > 1 && <p className="text-ink-3">{nameOf(marked)}</p>}
        {lines.map((line, index) => (
          <p key={line.name} className="flex flex-wrap items-center gap-x-2">
            {lines.length > 1 && <Swatch color={line.color} dash={isBar ? undefined : lineDash(index)} />}
            <span className="min-w-0 text-ink-3 wrap-anywhere">{lines.length > 1 ? line.name : `${nameOf(marked)} · ${line.name}`}</span>
            <span className="amount ml-auto font-semibold">{amountAt(line, marked)}</span>
          </p>
        ))}
      </div>
      <div className="relative min-w-0" style={{ height }}>
        <LateDrawing>
          {({ AxisCanvas }) => (
            <AxisCanvas
              kind={kind}
              labels={labels.map(shortenLabel)}
              series={lines}
              formatAxis={formatAxis}
              marked={marked}
              onMark={(index) => setTapped({ index, label: labels[index] ?? '' })}
            />
          )}
        </LateDrawing>
      </div>
      <div className="sr-only">
        <table>
          <thead>
            <tr>
              <td />
              {lines.map((line) => (
                <th key={line.name}>{line.name}</th>
              ))}
            </tr>
          </thead>
          <tbody>
            {labels.map((label, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: two places may have the same name, and none keeps a state
              <tr key={index}>
                <th>{formatLabel(label)}</th>
                {lines.map((line) => (
                  <td key={line.name}>{amountAt(line, index)}</td>
                ))}
              </tr>
            ))}
          </tbody>
        </table>
      </div>
    </div>
  )
}

/** A piece of the line as it is drawn, or the colour of the bars. */
function Swatch({ color, dash }: { color: string; dash?: number[] }) {
  // An empty array is truthy, so a line without dashes still gets a line here; only an absent
  // `dash` gives the square.
  return (
    <svg aria-hidden width="18" height="9" className="shrink-0">
      {dash ? (
        <path d="M0 4.5H18" stroke={color} strokeWidth="2" strokeDasharray={dash.join(' ')} />
      ) : (
        <rect x="9" width="9" height="9" rx="3" fill={color} />
      )}
    </svg>
  )
}
