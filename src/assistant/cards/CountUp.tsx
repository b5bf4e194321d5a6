import { Figure } from '#/core/ui/Figure'
import { useAnimatedNumber } from '#/core/ui/useAnimatedNumber'

const DURATION_MS = 1400

/** A figure that runs up from 0. */
export function CountUp({ value, currency = '', size }: { value: number; currency?: string; size?: 'card' | 'row' }) {
  const whole = Math.round(value)
  const shown = useAnimatedNumber(whole, { durationMs: DURATION_MS, restarts: true, ease: easeOut })
  return <Figure value={whole} unit={currency} counted={shown} size={size} />
}

/** The curve cubic-bezier(0.16, 1, 0.3, 1): the time that has passed is found on it by halving. */
function easeOut(passed: number): number {
  let [low, high] = [0, 1]
  while (high - low > 0.0001) {
    const middle = (low + high) / 2
    if (curve(middle, 0.16, 0.3) < passed) low = middle
    else high = middle
  }
  return curve(low, 1, 1)
}

const curve = (t: number, first: number, second: number) => 3 * (1 - t) ** 2 * t * first + 3 * (1 - t) * t ** 2 * second + t ** 3
