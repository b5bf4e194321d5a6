import { useEffect } from 'react'
import { useAuth } from '#/core/session/useAuth'
import { isAndroidApp } from '#/device/platform'
import { prefetchReferenceData, warmUpPages } from './warmUp'

/** After the sign-in, idle moments fill the cache and load the pages that this role opens next. */
export function PostLoginWarmup() {
  const { profile } = useAuth()
  const userId = profile?.user_id
  const role = profile?.role
  const isWaiting = profile?.status === 'pending' || profile?.status === 'rejected'

  useEffect(() => {
    if (!userId || !role || isWaiting) return
    const signedOut = new AbortController()
    prefetchReferenceData(role, signedOut.signal)
    warmUpPages(role, signedOut.signal)
    if (isAndroidApp()) void import('#/attendance/presenceBubble').then(({ initPresenceBubble }) => initPresenceBubble())
    return () => signedOut.abort()
  }, [userId, role, isWaiting])
  return null
}
