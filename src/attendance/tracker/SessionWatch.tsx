import { useEffect, useEffectEvent, useState } from 'react'
import { MINUTE_MS } from '#/core/days'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { toast } from '#/core/ui/toast'
import { useClock } from '#/core/useClock'
import { isNativeShell } from '#/device/platform'
import { ATTENDANCE_RADIUS_M, type Located, placeOf } from '../branchArea'
import { arrivalByPhone } from '../capture/phoneClock'
import { isLocalSession } from '../capture/queueStore'
import { isForgotten, type OwnSession } from '../ownSessions'
import { ATTENDANCE_AUTO_CHECKOUT_EVENT } from '../sessionEvents'
import { hasNativeWorkShift, shiftHeartbeatStatus } from '../workShift'
import { watchInBrowser } from './browserWatch'
import type { ExitHandlers } from './exitMachine'
import { findTrackingGap } from './gapCheck'
import { notifyGpsSignalLost } from './lostSignal'
import { reconcileNativeGeofence, startNativeGeofence } from './nativeGeofence'
import { type ActiveSession, recoverNativeTracking, setActiveTrackingSession } from './nativeRecovery'
import type { WatchedSession } from './positionWatch'
import { watchInShell } from './shellWatch'
import { showLeftWorkNotice, showOnShiftNotice } from './shiftNotices'
import { hasFreshFix, useNativeShiftStatus } from './useNativeShiftStatus'

type Branch = Located & { nom: string }
type SessionWatchProps = { session: OwnSession; branch?: Branch; readAt: number }

/** One open session. Where its branch is not on the map, only the notice of the running shift can be shown. */
export function SessionWatch({ session, branch, readAt }: SessionWatchProps) {
  const now = useClock()
  const startedAt = arrivalByPhone(session)
  const name = branch?.nom
  // Above 0 once the notice stands: only then is it known whether the phone's service runs. After a gap everything starts anew.
  const [run, setRun] = useState(0)
  const [isReported, setIsReported] = useState<boolean>()

  useEffect(() => {
    void showOnShiftNotice(startedAt, name).finally(() => setRun((before) => before || 1))
    if (hasNativeWorkShift()) return
    const timer = setInterval(() => void showOnShiftNotice(startedAt, name), MINUTE_MS)
    return () => clearInterval(timer)
  }, [startedAt, name])

  const [lat, lng] = placeOf(branch) ?? []
  // What was forgotten ends with its own day's work, and not where the phone wakes up the next morning.
  if (run === 0 || !lat || !lng || isForgotten(session, now)) return null
  const place = { branchId: session.branch_id, lat, lng }
  return (
    <>
      <NativeServices
        session={{ ...place, sessionId: session.id, radiusM: ATTENDANCE_RADIUS_M, startedAt, branchName: name }}
        readAt={readAt}
        onAnswer={setIsReported}
      />
      <PositionWatch
        key={run}
        session={{ ...place, sessionId: session.id, userId: session.user_id }}
        startedAt={startedAt}
        isReported={isReported}
        onGap={() => setRun(run + 1)}
      />
    </>
  )
}

type NativeServicesProps = { session: ActiveSession; readAt: number; onAnswer: (isReported: boolean) => void }

/** Sees to it, whenever the sessions were read, that the phone's own services follow this one, and tells whether they report it. */
function NativeServices({ session, readAt, onAnswer }: NativeServicesProps) {
  const follow = useEffectEvent(async () => {
    if (!isLocalSession(session.sessionId)) {
      setActiveTrackingSession(session)
      if (navigator.onLine) await bringBack(session)
    }
    const heartbeat = await shiftHeartbeatStatus()
    onAnswer(heartbeat?.configured === true && heartbeat.sessionId === session.sessionId)
  })
  useEffect(() => {
    void follow()
  }, [readAt])
  return null
}

async function bringBack(session: ActiveSession): Promise<void> {
  const { startedAt: _, branchName: __, ...area } = session
  if ((await reconcileNativeGeofence({ id: session.sessionId })) === 'restart') await startNativeGeofence(area)
  else await recoverNativeTracking(session)
}

type PositionWatchProps = { session: WatchedSession; startedAt: number; isReported?: boolean; onGap: () => void }

function PositionWatch({ session, startedAt, isReported, onGap }: PositionWatchProps) {
  const status = useNativeShiftStatus(true, MINUTE_MS / 2)

  const warn = useEffectEvent(() => void notifyGpsSignalLost(hasFreshFix(status) ? Date.now() : startedAt))
  useEffect(() => {
    const timer = setInterval(() => warn(), MINUTE_MS / 2)
    return () => clearInterval(timer)
  }, [])

  // A service may show the shift and yet not report it, for want of a token, say. Then the application watches itself.
  const isUnwatched = isNativeShell() && (status === null || isReported === false)
  const watch = useEffectEvent(() => (isNativeShell() ? watchInShell : watchInBrowser)(session, exitHandlers(startedAt)))
  useEffect(() => (isUnwatched || !isNativeShell() ? watch() : undefined), [isUnwatched])

  const lookForGap = useEffectEvent(async () => {
    if (await findTrackingGap(session, startedAt)) onGap()
  })
  useEffect(() => {
    if (!isNativeShell()) return
    void lookForGap()
    return onLifecycle((event) => event === 'resume' && void lookForGap())
  }, [])
  return null
}

const exitHandlers = (startedAt: number): ExitHandlers => ({
  onPendingExit: (distance) =>
    toast({
      title: 'Hududdan chiqish aniqlandi',
      description: `Siz filialdan ${distance}m uzoqdasiz. 3 daqiqa ichida qaytmasangiz avto-chiqish amalga oshiriladi.`,
      destructive: true,
    }),
  onExitCancelled: () => toast({ title: 'Hududga qaytdingiz', description: 'Davomat sessiyasi davom etmoqda.' }),
  onAutoCheckout: (distance) => {
    void showLeftWorkNotice(Date.now() - startedAt)
    window.dispatchEvent(new CustomEvent(ATTENDANCE_AUTO_CHECKOUT_EVENT, { detail: { distance } }))
    toast({
      title: 'Avto-chiqish bajarildi',
      description: `Siz filialdan ${distance}m uzoqlashdingiz va 3 daqiqa qaytmadingiz.`,
      destructive: true,
    })
  },
})
