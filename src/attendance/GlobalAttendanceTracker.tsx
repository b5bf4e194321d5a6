import { keepPreviousData, useQuery } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { useNavigate } from 'react-router'
import { hasPassed } from '#/core/hasPassed'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { queryClient } from '#/core/query/queryClient'
import { refreshHeads } from '#/core/query/queryKeys'
import { toast } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { isNativeShell } from '#/device/platform'
import { fetchAttendanceMode } from './attendanceMode'
import { compareClocks } from './capture/phoneClock'
import { ownBranchQuery } from './ownBranch'
import { openSessionOf, ownSessionsQuery } from './ownSessions'
import { notifyAttendanceSessionChanged } from './sessionEvents'
import { flushNativeAttendanceEvents, stopNativeGeofence } from './tracker/nativeGeofence'
import { getActiveTrackingSession, setActiveTrackingSession } from './tracker/nativeRecovery'
import { tryReopenSignalSession } from './tracker/reopenSession'
import { SessionWatch } from './tracker/SessionWatch'
import { cancelOnShiftNotice } from './tracker/shiftNotices'
import { setTodayPrevMs } from './tracker/trackerStatus'
import { workedMsBefore } from './workHours'
import { consumeShiftLink, onShiftLink } from './workShift'

const MODE_EVERY_MS = 60_000
const REOPEN_EVERY_MS = 5 * 60_000

/**
 * Follows whoever is signed in while he is at work, whatever page he has open: where he is, whether he leaves, and whether the phone
 * still knows. Shows nothing itself.
 */
export function GlobalAttendanceTracker({ userId }: { userId: string }) {
  const today = useToday()
  const own = useQuery({ ...ownSessionsQuery(userId, today), placeholderData: keepPreviousData })
  const openSession = openSessionOf(own.data)
  const branch = useQuery(ownBranchQuery(openSession?.branch_id ?? ''))
  const isFree = own.isSuccess && !own.isPlaceholderData && !openSession

  useShiftLinks()
  useEffect(() => {
    const readMode = () => void fetchAttendanceMode(true)
    readMode()
    const timer = setInterval(readMode, MODE_EVERY_MS)
    return () => clearInterval(timer)
  }, [])

  const readAgain = useEffectEvent(() => void own.refetch())
  useEffect(() => {
    void compareClocks()
    void flushNativeAttendanceEvents()
    const leave = onLifecycle((event) => {
      if (event !== 'resume' && event !== 'online') return
      // What is tapped without a network goes by what is known now.
      void compareClocks()
      void flushNativeAttendanceEvents()
      // The phone's service, or another phone, may have ended the session.
      readAgain()
    })
    const hearOtherWindow = ({ key }: StorageEvent) => key === 'attendance_active_session' && readAgain()
    window.addEventListener('storage', hearOtherWindow)
    return () => {
      leave()
      window.removeEventListener('storage', hearOtherWindow)
    }
  }, [])

  const workedMs = own.data && workedMsBefore(openSession, own.data)
  useEffect(() => {
    if (workedMs !== undefined) setTodayPrevMs(workedMs)
  }, [workedMs])

  useEndedSession(userId, isFree, own.dataUpdatedAt)
  if (!openSession || branch.isPending) return null
  return <SessionWatch key={openSession.id} session={openSession} branch={branch.data} readAt={own.dataUpdatedAt} />
}

/** Nobody is at work: the phone's services stop, unless the session was only closed because the phone had fallen silent. */
function useEndedSession(userId: string, isFree: boolean, readAt: number): void {
  const [lastTry] = useState({ at: 0 })
  useEffect(() => {
    if (!isFree) return
    let isCurrent = true
    async function end() {
      if (navigator.onLine && hasPassed(REOPEN_EVERY_MS, lastTry.at)) {
        lastTry.at = Date.now()
        if (await tryReopenSignalSession(userId)) {
          const description = 'Signal qaytdi va siz hududdasiz — ish vaqti davom etmoqda.'
          toast({ title: 'Sessiyangiz tiklandi', description })
          await refreshHeads(queryClient, 'attendance')
          return notifyAttendanceSessionChanged()
        }
      }
      // Somebody may have come meanwhile.
      if (!isCurrent) return
      const ended = getActiveTrackingSession()?.sessionId
      setActiveTrackingSession(null)
      await cancelOnShiftNotice()
      if (isCurrent) await stopNativeGeofence(ended)
    }
    void end()
    return () => {
      isCurrent = false
    }
  }, [userId, isFree, readAt, lastTry])
}

/** A tap on the notice of the running shift opens the attendance page. */
function useShiftLinks(): void {
  const navigate = useNavigate()
  const follow = useEffectEvent((link: string | null) => {
    if (link && /^\/attendance(?![^/?#])/.test(link)) void navigate(link)
  })
  useEffect(() => {
    if (!isNativeShell()) return
    const takeUp = async () => follow(await consumeShiftLink())
    void takeUp()
    const stopListening = onShiftLink((link) => follow(link))
    const leave = onLifecycle((event) => event === 'resume' && void takeUp())
    return () => {
      stopListening()
      leave()
    }
  }, [])
}
