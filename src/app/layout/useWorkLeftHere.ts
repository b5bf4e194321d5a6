import { useEffect } from 'react'
import { keepSettling } from '#/core/halfDone'
import { sendRecordsOfAccount } from '#/core/session/signOut'

/** Sees to what the user has entered on this device before, and what is not at the backend yet. */
export function useWorkLeftHere(): void {
  useEffect(() => {
    void sendRecordsOfAccount()
    return keepSettling()
  }, [])
}
