import { useEffect, useRef, useState } from 'react'

type Options = {
  durationMs?: number
  /** The number that it begins with. The value itself lets the first one stand at once. */
  from?: number
  /** Each new value counts up from `from` again, instead of from what is shown. */
  restarts?: boolean
  /** How much of the way is done when so much of the time has passed. */
  ease?: (passed: number) => number
}

const slowingDown = (passed: number) => 1 - (1 - passed) ** 3

/** Lets a figure run to its value, fast at first and slower towards the end. Who asks for less motion sees it at once. */
export function useAnimatedNumber(value: number, options: Options = {}): number {
  const { durationMs = 800, from = 0, restarts = false, ease = slowingDown } = options
  const [shown, setShown] = useState(from)
  const current = useRef(from)

  useEffect(() => {
    const show = (number: number) => {
      current.current = number
      setShown(number)
    }
    const start = restarts ? from : current.current
    if (start === value || !Number.isFinite(value - start) || matchMedia('(prefers-reduced-motion: reduce)').matches) return show(value)

    let startedAt: number | undefined
    const step = (now: number) => {
      startedAt ??= now
      const passed = Math.min(1, (now - startedAt) / durationMs)
      show(passed === 1 ? value : Math.round(start + (value - start) * ease(passed)))
      if (passed < 1) frame = requestAnimationFrame(step)
    }
    let frame = requestAnimationFrame(step)
    return () => cancelAnimationFrame(frame)
  }, [value, durationMs, from, restarts, ease])

  return shown
}
