import { flightStyle } from './fallingStyle'
import { seededRows } from './seasons'

const flakes = seededRows(16, 5, 7).map(([a = 0, b = 0, c = 0, d = 0, e = 0]) => ({
  ...flightStyle({ left: b * 100, size: 3 + a * 5, duration: 7 + c * 7, delay: d * 12, drift: (e - 0.5) * 50 }),
  opacity: b > 0.8 ? Number((0.55 + a * 0.4).toFixed(2)) : 0.2, // faint where white words and digits stand
}))

export function WinterDecor() {
  return (
    <>
      {flakes.map((style) => (
        <span key={style.animationDelay} className="qx-snow" style={style} />
      ))}
      <svg aria-hidden viewBox="0 0 358 20" preserveAspectRatio="none" className="absolute inset-x-0 bottom-0 h-5 w-full">
        <path d="M0 9C40 1 80 3 120 8s90 6 130 0 70-5 108 1V20H0Z" fill="hsl(205 60% 92%)" />
        <path d="M0 13c50-6 90-5 140-1s100 4 140-1 50-2 78 1V20H0Z" fill="#fff" fillOpacity={0.9} />
      </svg>
    </>
  )
}
