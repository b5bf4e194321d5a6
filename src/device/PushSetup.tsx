import { useEffect, useEffectEvent } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { logFailure } from '#/core/backend/requests'
import { useAuth } from '#/core/session/useAuth'
import { isAndroidApp } from './platform'
import { isEntrance, setDeepLinkNavigator, takePendingPushLink } from './push/deepLinks'

const loadPush = () => import('./pushNotifications')

/** Registers the phone for whoever is signed in, and opens what a tapped message leads to. */
export function PushSetup() {
  const navigate = useNavigate()
  const { user, profile, loading } = useAuth()
  const userId = loading ? undefined : user?.id
  // The backend takes no phone of somebody who is not admitted yet, so it is told again when he is.
  const isPending = profile?.status === 'pending'
  const hasArrived = !isEntrance(useLocation().pathname)

  useEffect(() => {
    setDeepLinkNavigator(navigate)
    return () => setDeepLinkNavigator(null)
  }, [navigate])

  useEffect(() => {
    if (!userId || !isAndroidApp()) return
    let isOver = false
    let stop = () => {}
    loadPush()
      .then(({ startPush }) => {
        if (!isOver) stop = startPush()
      })
      .catch((error) => logFailure('PushSetup', error))
    return () => {
      isOver = true
      stop()
    }
  }, [userId, isPending])

  const openWaitingLink = useEffectEvent(async () => {
    const link = takePendingPushLink()
    if (link) navigate(link)
    if (!isAndroidApp()) return
    const { openLaunchLink, spendLaunchLink } = await loadPush()
    if (link) spendLaunchLink()
    else await openLaunchLink()
  })
  useEffect(() => {
    if (userId && hasArrived) openWaitingLink().catch((error) => logFailure('PushSetup', error))
  }, [userId, hasArrived])
  return null
}
