import { useEffect, useState } from 'react'

/** More often nobody sees it. */
const REFRESH_MS = 50

let level = 0
const listeners = new Set<(level: number) => void>()

/** How loud it is at the microphone, from 0 to 1. */
export function publishMicLevel(value: number): void {
  level = value
  for (const listener of listeners) listener(value)
}

/** 0 while nobody listens. Only what draws the level may use it: it changes many times a second. */
export function useMicLevel(active: boolean): number {
  const [shown, setShown] = useState(0)
  useEffect(() => {
    if (!active) return
    let takenAt = 0
    const take = (value: number) => {
      const now = performance.now()
      if (now - takenAt <= REFRESH_MS) return
      takenAt = now
      setShown(value)
    }
    take(level)
    listeners.add(take)
    return () => void listeners.delete(take)
  }, [active])
  return active ? shown : 0
}
