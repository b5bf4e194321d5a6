import { useEffect, useRef } from 'react'
import { formatClockHms } from '../attendanceStatus'

type LiveDurationProps = {
  /** In milliseconds of the phone's clock, as `until`; without that one it runs. */
  since: number
  until?: number | null
  /** What was worked before. */
  baseMs?: number
}

/** A running clock that draws nothing but its own digits. */
export function LiveDuration({ since, until, baseMs = 0 }: LiveDurationProps) {
  const digits = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    function show() {
      clearTimeout(timer)
      const elapsed = (until ?? Date.now()) - since
      if (digits.current) digits.current.textContent = formatClockHms(baseMs + Math.max(0, elapsed))
      // Just after the next whole second.
      if (!until) timer = setTimeout(show, 1000 - (((elapsed % 1000) + 1000) % 1000) + 5)
    }
    show()
    document.addEventListener('visibilitychange', show)
    return () => {
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', show)
    }
  }, [since, until, baseMs])
  return <span ref={digits} role="timer" className="amount" />
}
