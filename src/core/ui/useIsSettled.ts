import { useEffect, useState } from 'react'

/** Whoever has not seen the list move taps sooner. */
const PAUSE_MS = 1250

/**
 * False for a moment after a list has appeared or its order has changed: a finger already on its way would decide the entry that has just
 * moved under it. So long, what holds the buttons that decide without a question has the class `resting`. `inert` would take the focus from
 * whoever works with the keyboard or a screen reader.
 */
export function useIsSettled(rows: readonly { id: string }[] | undefined, pauseMs = PAUSE_MS): boolean {
  const order = rows?.map(({ id }) => id).join()
  const [settled, setSettled] = useState<string>()
  useEffect(() => {
    const timer = setTimeout(() => setSettled(order), pauseMs)
    return () => {
      clearTimeout(timer)
      setSettled(undefined) // what comes back at once has moved too
    }
  }, [order, pauseMs])
  return order === settled
}
