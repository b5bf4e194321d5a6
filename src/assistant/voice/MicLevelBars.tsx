/*
 * Draws a row of bars that follow the microphone level: at level 1 the middle one is 30px high and
 * the outermost 14px, within the 32px row.
 */
import { useMicLevel } from './micLevel'

const BARS = [0, 1, 2, 3, 4, 5, 6, 7, 8]
const MIDDLE = 4

/** Moves with the voice, the middle most. */
export function MicLevelBars({ active }: { active: boolean }) {
  const level = useMicLevel(active)
  // Returns only after the hook, since React needs the same hooks in the same order on every
  // render.
  if (!active) return null
  return (
    <div aria-hidden className="flex h-[32px] items-center justify-center gap-1">
      {BARS.map((bar) => (
        <span
          key={bar}
          className="w-1 rounded-full bg-gold transition-[height] duration-75"
          style={{ height: 6 + (level * 22 + 2) * (1 - Math.abs(bar - MIDDLE) / 6) }}
        />
      ))}
    </div>
  )
}
