import { useEffect, useState } from 'react'
import { secondsToDecide } from './decideLeaveRequest'

const HURRY_SECONDS = 120

/** Counts down what the director has left for a leave request. */
export function useTimeToDecide(createdAt: string) {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const timer = setInterval(() => setNow(Date.now()), 1000)
    return () => clearInterval(timer)
  }, [])
  const seconds = secondsToDecide(createdAt, now)
  const text = seconds > 0 ? `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}` : 'Vaqt tugadi'
  return { seconds, isUrgent: seconds < HURRY_SECONDS, text }
}
