import { useEffect, useState } from 'react'
import { watchClock } from './useToday'

/** The phone's time in milliseconds, new three times a minute and whenever the user comes back. */
export function useClock(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => watchClock(() => setNow(Date.now())), [])
  return now
}
