import { useEffect, useState } from 'react'

/** The time in milliseconds, new every minute. Whoever uses it is drawn anew each time, so let it be small. */
export function useMinuteClock(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return now
}
