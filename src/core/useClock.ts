import { useEffect, useState } from 'react'

const TICK_MS = 30_000

/** The phone's time in milliseconds, new twice a minute and whenever the user comes back. */
export function useClock(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const tick = () => setNow(Date.now())
    const timer = setInterval(tick, TICK_MS)
    document.addEventListener('visibilitychange', tick)
    return () => {
      clearInterval(timer)
      document.removeEventListener('visibilitychange', tick)
    }
  }, [])
  return now
}
