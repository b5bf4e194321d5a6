import type { CSSProperties } from 'react'
import { formatShortAmount } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import type { BranchShare } from './analyticsFigures'
import './BranchFlowMap.css'

const MOST_BRANCHES = 8
const CENTRE = 50
const RADIUS = 38

const LEVELS = [
  { from: 0.66, color: '#10b981', label: 'Yuqori' },
  { from: 0.33, color: '#f59e0b', label: "O'rta" },
  { from: 0, color: '#ef4444', label: 'Past' },
] as const

/** The branches around the hub: the more one brings in, the thicker its line and the faster its money. */
export function BranchFlowMap({ shares, color }: { shares: readonly BranchShare[]; color: string }) {
  const shown = shares.slice(0, MOST_BRANCHES)
  const largest = Math.max(1, ...shown.map(({ total }) => total))
  const branches = shown.map((share, index) => {
    const angle = (index / shown.length) * 2 * Math.PI
    const ratio = share.total / largest
    return {
      ...share,
      ratio,
      color: LEVELS.find(({ from }) => ratio >= from)?.color,
      x: CENTRE + RADIUS * Math.sin(angle),
      y: CENTRE - RADIUS * Math.cos(angle),
    }
  })
  const inWords = branches.map(({ name, total }) => `${name} ${formatShortAmount(total)}`).join(', ')

  return (
    <Card className="border-transparent bg-primary-strong text-white">
      <h2>Pul harakati xaritasi</h2>
      <svg role="img" aria-label={inWords} viewBox="0 0 100 100" textAnchor="middle" className="mx-auto my-2 max-w-110 overflow-visible">
        {branches.map(({ id, x, y, ratio, color: level }) => (
          <g key={id}>
            <line
              x1={x}
              y1={y}
              x2={CENTRE}
              y2={CENTRE}
              stroke={level}
              strokeWidth={0.4 + ratio * 1.4}
              className="flow-line"
              style={pace(2 + (1 - ratio) * 1.5)}
            />
            <circle
              cx={CENTRE}
              cy={CENTRE}
              r="1.2"
              fill={level}
              className="flow-dot"
              style={{ ...pace(2.5 + (1 - ratio) * 2), '--from-x': `${x - CENTRE}px`, '--from-y': `${y - CENTRE}px` } as CSSProperties}
            />
          </g>
        ))}
        <circle cx={CENTRE} cy={CENTRE} r="11" fill={color} opacity="0.25" />
        <circle cx={CENTRE} cy={CENTRE} r="7.5" fill={color} />
        <text x={CENTRE} y={CENTRE + 1.6} fontSize="4.5" fontWeight="700" fill="var(--color-primary-strong)">
          HQ
        </text>
        {branches.map(({ id, name, total, x, y, color: level }) => (
          <g key={id} fill="white" fontSize="3.5">
            <circle cx={x} cy={y} r="4.5" fill="var(--color-primary-strong)" stroke={level} strokeWidth="0.8" />
            <text x={x} y={y + 1.2} fontWeight="700">
              {name.slice(0, 2).toUpperCase()}
            </text>
            <text x={x} y={y - 6} stroke="var(--color-primary-strong)" strokeWidth="1.2" paintOrder="stroke">
              {name.length > 10 ? `${name.slice(0, 10)}…` : name}
            </text>
            <text
              x={x}
              y={y + 8.5}
              fill={level}
              fontWeight="600"
              stroke="var(--color-primary-strong)"
              strokeWidth="1.2"
              paintOrder="stroke"
            >
              {formatShortAmount(total)}
            </text>
          </g>
        ))}
      </svg>
      <ul className="flex flex-wrap justify-center gap-x-4 text-sm">
        {LEVELS.map((level) => (
          <li key={level.label} className="flex items-center gap-1.5">
            <span aria-hidden className="size-2.5 rounded-full" style={{ background: level.color }} />
            {level.label}
          </li>
        ))}
      </ul>
    </Card>
  )
}

const pace = (seconds: number) => ({ '--pace': `${seconds}s` }) as CSSProperties
