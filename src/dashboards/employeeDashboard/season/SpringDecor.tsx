import { flightStyle } from './fallingStyle'
import { GroundStrip } from './GroundStrip'
import { seededRows } from './seasons'

const FLOOR = 30
const SHADES = ['hsl(110 55% 52%)', 'hsl(130 50% 40%)', 'hsl(95 60% 60%)']

const blades = seededRows(46, 2, 5).map(([p = 0, q = 0], blade) => {
  const [x, height, lean] = [(blade / 45) * 400 + (p - 0.5) * 6, 14 + q * 16, (p - 0.5) * 8]
  const up = `Q${x + lean * 0.4} ${FLOOR - height * 0.6} ${x + lean} ${FLOOR - height}`
  const down = `Q${x + lean * 0.3 + 0.6} ${FLOOR - height * 0.5} ${x + 2.4} ${FLOOR}`
  return `M${x - 2.4} ${FLOOR}${up}${down}Z`
})
/** One path for each shade: only three things sway. */
const grass = SHADES.map((_, shade) => blades.filter((_, blade) => blade % 3 === shade).join(''))

const motes = seededRows(6, 3, 3).map(([a = 0, b = 0, c = 0]) =>
  flightStyle({ left: 8 + a * 84, duration: 6 + b * 5, delay: c * 8, drift: (a - 0.5) * 40 }),
)

export function SpringDecor() {
  return (
    <>
      {motes.map((style) => (
        <span key={style.animationDelay} className="qx-mote" style={style} />
      ))}
      <GroundStrip height={FLOOR}>
        {() =>
          SHADES.map((color, shade) => (
            <g key={color} className="qx-sway" style={{ animationDelay: `${-1.3 * shade}s` }}>
              <path d={grass[shade]} fill={color} />
            </g>
          ))
        }
      </GroundStrip>
      <Flower color="#fff" width={12} className="bottom-3 left-[18%]" />
      <Flower color="#FFB3C7" width={10} className="right-[26%] bottom-4" />
    </>
  )
}

function Flower({ color, width, className }: { color: string; width: number; className: string }) {
  return (
    <svg aria-hidden viewBox="0 0 20 20" width={width} height={width} className={`absolute ${className}`}>
      {[0, 72, 144, 216, 288].map((turn) => (
        <ellipse key={turn} cx={10} cy={4.6} rx={3.4} ry={4.6} fill={color} transform={`rotate(${turn} 10 10)`} />
      ))}
      <circle cx={10} cy={10} r={3} fill="#FFE27A" />
    </svg>
  )
}
