import type { ReactNode } from 'react'

const TILES = [0, 1, 2, 3]

/** What lies along the bottom edge, wide enough for any screen: one drawing beside the other, cut at the header's edge. */
export function GroundStrip({ height, children }: { height: number; children: (tile: number) => ReactNode }) {
  return (
    <div className="absolute inset-x-0 bottom-0 flex overflow-hidden" style={{ height }}>
      {TILES.map((tile) => (
        <svg key={tile} aria-hidden width={400} height={height} viewBox={`0 0 400 ${height}`} className="shrink-0">
          {children(tile)}
        </svg>
      ))}
    </div>
  )
}
