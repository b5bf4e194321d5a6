import { useEffect, useState } from 'react'
import { isAndroidApp } from '#/device/platform'
import type { ShiftStatus } from '../phonePlugins'
import { nativeShiftStatus } from '../workShift'

/** An older position says nothing about now. */
const FRESH_FIX_MS = 60_000

export const hasFreshFix = (status: ShiftStatus | null | undefined): boolean =>
  status != null && !status.mock && (status.fixAgeMs ?? 0) <= FRESH_FIX_MS

/** What a screen shows of it. */
const signatureOf = ({ trackerState, distance = -1, accuracy = -1, fixAgeMs = 0, mock, exitDoneAt = 0 }: ShiftStatus) =>
  [trackerState, Math.round(distance), Math.round(accuracy), fixAgeMs > FRESH_FIX_MS, mock, exitDoneAt].join('|')

/**
 * What the phone's shift service says; null where it does not run, undefined before its first answer. Screens are drawn anew only when
 * something has changed that they show.
 */
export function useNativeShiftStatus(enabled: boolean, intervalMs = 3000): ShiftStatus | null | undefined {
  const isOn = enabled && isAndroidApp()
  const [status, setStatus] = useState<ShiftStatus | null>()

  useEffect(() => {
    if (!isOn) return
    let isOver = false
    let timer: ReturnType<typeof setTimeout> | undefined
    async function poll() {
      clearTimeout(timer)
      if (!document.hidden) {
        const answer = await nativeShiftStatus()
        if (isOver) return
        const next = answer?.running ? answer : null
        setStatus((last) => (last && next && signatureOf(last) === signatureOf(next) ? last : next))
      }
      clearTimeout(timer)
      timer = setTimeout(poll, intervalMs)
    }
    const look = () => document.hidden || void poll()
    document.addEventListener('visibilitychange', look)
    void poll()
    return () => {
      isOver = true
      clearTimeout(timer)
      document.removeEventListener('visibilitychange', look)
      setStatus(undefined)
    }
  }, [isOn, intervalMs])

  return isOn ? status : null
}
