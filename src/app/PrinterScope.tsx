import { useEffect } from 'react'
import { logFailure } from '#/core/backend/requests'
import { useAuth } from '#/core/session/useAuth'

/** Takes up the printer that the signed-in user has in his branch. */
export function PrinterScope() {
  const { profile } = useAuth()
  const userId = profile?.user_id
  const branchId = profile?.branch_id

  useEffect(() => {
    if (!userId) return
    // The code of an earlier call may come later than that of the next one.
    let isCurrent = true
    import('#/device/btPrinter')
      .then(({ autoConnectSaved, setPrinterScope }) => {
        if (!isCurrent) return
        setPrinterScope(userId, branchId)
        return autoConnectSaved()
      })
      .catch((error) => logFailure('PrinterScope', error))
    return () => {
      isCurrent = false
    }
  }, [userId, branchId])
  return null
}
