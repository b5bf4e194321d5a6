import { useEffect } from 'react'
import { afterFigures } from '#/core/lateCode'
import { useAuth } from '#/core/session/useAuth'
import { isAndroidApp } from '#/device/platform'

/** After the sign-in, idle moments fill the cache and load the pages that this role opens next. */
export function PostLoginWarmup() {
  const { profile } = useAuth()
  const userId = profile?.user_id
  const role = profile?.role
  const isWaiting = profile?.status === 'pending' || profile?.status === 'rejected'

  useEffect(() => {
    if (!userId || !role || isWaiting) return
    const signedOut = new AbortController()
    afterFigures(() => void warmUp(role, signedOut.signal))
    if (isAndroidApp()) void import('#/attendance/presenceBubble').then(({ initPresenceBubble }) => initPresenceBubble())
    return () => signedOut.abort()
  }, [userId, role, isWaiting])
  return null
}

/** The sign-in page comes without its code. Without a network there is nothing to warm up. */
async function warmUp(role: string, signedOut: AbortSignal): Promise<void> {
  if (signedOut.aborted) return
  try {
    const { prefetchReferenceData, warmUpPages } = await import('./warmUp')
    prefetchReferenceData(role, signedOut)
    warmUpPages(role, signedOut)
  } catch {}
}
