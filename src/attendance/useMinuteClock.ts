import { useEffect, useState } from 'react'
import { backendNow } from './capture/phoneClock'

/** The backend's time in milliseconds, new every minute. Whoever uses it is drawn anew each time, so let it be small. */
export function useMinuteClock(): number {
  const [now, setNow] = useState(backendNow)
  useEffect(() => {
    const timer = setInterval(() => setNow(backendNow()), 60_000)
    return () => clearInterval(timer)
  }, [])
  return now
}
