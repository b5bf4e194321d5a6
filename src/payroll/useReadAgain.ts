import { useEffect, useEffectEvent, useRef } from 'react'

/** Reads again when the page that shows a list raises its `refreshKey`. What was read before stays until the answer comes. */
export function useReadAgain(refreshKey: unknown, query: { refetch: () => unknown }): void {
  const known = useRef(refreshKey)
  const readAgain = useEffectEvent(() => void query.refetch())
  useEffect(() => {
    if (known.current === refreshKey) return
    known.current = refreshKey
    readAgain()
  }, [refreshKey])
}
