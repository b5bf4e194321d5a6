import { useEffect } from 'react'
import { logFailure } from '#/core/backend/requests'
import { useAuth } from '#/core/session/useAuth'

/** Takes up the printer that the signed-in user has in his branch. */
export function PrinterScope() {
  const { user, profile, profileLoading } = useAuth()
  // A profile that is still on its way names the branch.
  const userId = profileLoading ? undefined : (user?.id ?? profile?.user_id)
  const branchId = profile?.branch_id

  useEffect(() => {
    if (userId) takeUpPrinter(userId, branchId).catch((error) => logFailure('PrinterScope', error))
  }, [userId, branchId])
  return null
}

async function takeUpPrinter(userId: string, branchId?: string | null): Promise<void> {
  const { autoConnectSaved, setPrinterScope } = await import('#/device/btPrinter')
  setPrinterScope(userId, branchId)
  await autoConnectSaved()
}
