import { useEffect, useEffectEvent } from 'react'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { isAndroidApp } from '#/device/platform'
import type { OwnSession } from '../ownSessions'
import { nativeShiftStatus, shiftHeartbeatStatus } from '../workShift'

const CHECK_EVERY_MS = 15_000

/** The phone's own service may know of another session than the page, or of its end: then the sessions are read again. */
export function useNativeSessionCheck(openSession: OwnSession | undefined, readAgain: () => void): void {
  const compare = useEffectEvent(async () => {
    if (!navigator.onLine) return
    const [report, shift] = await Promise.all([shiftHeartbeatStatus(), nativeShiftStatus()])
    if (!report) return
    const isOther = report.sessionId !== null && report.sessionId !== openSession?.id
    if (isOther || (openSession && (!report.configured || shift?.exitDoneAt))) readAgain()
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
