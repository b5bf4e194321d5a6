import { useEffect, useEffectEvent, useState } from 'react'

const PLAYBACK_STEP_MS = 800

/** Goes through the points one by one. The index is null until somebody begins. */
export function usePlayback(count: number) {
  const [index, setIndex] = useState<number | null>(null)
  const [isPlaying, setIsPlaying] = useState(false)
  const step = useEffectEvent(() => {
    const next = (index ?? -1) + 1
    if (next < count) setIndex(next)
    else setIsPlaying(false)
  })
  useEffect(() => {
    if (!isPlaying) return
    const timer = setInterval(step, PLAYBACK_STEP_MS)
    return () => clearInterval(timer)
  }, [isPlaying])

  function toggle() {
    if (!isPlaying) setIndex(index ?? 0)
    setIsPlaying(!isPlaying)
  }

  function moveTo(position: number) {
    setIndex(position)
    setIsPlaying(false)
  }

  return { index, isPlaying, toggle, setIndex, moveTo }
}
