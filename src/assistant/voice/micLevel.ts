import { useEffect, useState } from 'react'
import { createListeners } from '#/core/listeners'

/** More often nobody sees it. */
const REFRESH_MS = 50

let level = 0
const listeners = createListeners<number>('micLevel')

/** How loud it is at the microphone, from 0 to 1. */
export function publishMicLevel(value: number): void {
  level = value
  listeners.notify(value)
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
    return listeners.subscribe(take)
  }, [active])
  return active ? shown : 0
}
