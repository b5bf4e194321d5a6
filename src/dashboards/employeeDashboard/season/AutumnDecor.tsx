import { flightStyle } from './fallingStyle'
import { GroundStrip } from './GroundStrip'
import { AUTUMN_LEAF_COLORS, seededRows } from './seasons'

const leaves = seededRows(9, 5, 11).map(([a = 0, b = 0, c = 0, d = 0, e = 0]) =>
  flightStyle({ left: 4 + b * 88, size: 12 + a * 8, duration: 9 + c * 6, delay: d * 14, drift: (e - 0.5) * 90 }),
)

const FALLEN_AT = [18, 64, 121, 176, 238, 287, 341, 383]

export function AutumnDecor() {
  return (
    <>
      {leaves.map((style, leaf) => (
        <svg key={style.animationDelay} aria-hidden viewBox="0 0 20 20" className="qx-leaf" style={style}>
          <path d="M10 0C16 4 18 9 15 14Q13 17 10 18Q7 17 5 14C2 9 4 4 10 0Z" fill={AUTUMN_LEAF_COLORS[leaf]} />
          <path d="M10 3V20M10 8L13 6M10 12L7 10" fill="none" stroke="#7A3412" strokeOpacity={0.55} strokeLinecap="round" />
        </svg>
      ))}
      <GroundStrip height={16}>
        {(tile) =>
          FALLEN_AT.map((x, i) => {
            const step = (i + tile) % 3
            return (
              <ellipse
                key={x}
                cx={x}
                cy={12 + step}
                rx={7 + step * 2}
                ry={3}
                fill={AUTUMN_LEAF_COLORS[(i + 2 + tile) % 9]}
                fillOpacity={0.85}
                transform={`rotate(${i % 2 === 1 ? 14 : -14} ${x} 12)`}
              />
            )
          })
        }
      </GroundStrip>
    </>
  )
}
