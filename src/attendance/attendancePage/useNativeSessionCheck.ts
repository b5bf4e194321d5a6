import { useEffect, useEffectEvent } from 'react'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { isAndroidApp } from '#/device/platform'
import type { OwnSession } from '../ownSessions'
import { shiftHeartbeatStatus } from '../workShift'

const CHECK_EVERY_MS = 15_000

/** The phone's own service may know of another session than the page, or of its end: then the sessions are read again. */
export function useNativeSessionCheck(openSession: OwnSession | undefined, readAgain: () => void): void {
  const compare = useEffectEvent(async () => {
    const status = navigator.onLine ? await shiftHeartbeatStatus() : null
    if (!status) return
    const isOther = status.sessionId !== null && status.sessionId !== openSession?.id
    if (isOther || (!status.configured && openSession)) readAgain()
  })
  const resume = useEffectEvent(() => {
    readAgain()
    void compare()
  })
  useEffect(() => {
    if (!isAndroidApp()) return
    void compare()
    const timer = setInterval(() => void compare(), CHECK_EVERY_MS)
    const leave = onLifecycle((event) => event === 'resume' && resume())
    return () => {
      clearInterval(timer)
      leave()
    }
  }, [])
}
