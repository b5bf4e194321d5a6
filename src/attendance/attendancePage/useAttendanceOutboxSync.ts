import { useEffect, useEffectEvent, useState } from 'react'
import { useOnlineStatus } from '#/core/offline/useOnlineStatus'
import { countPendingAttendanceEvents, type DrainResult, drainAttendanceQueue } from '../attendanceQueue'

type Options = { enabled?: boolean; retryIntervalMs?: number; onSync?: (result: DrainResult) => void }

/** Sends what the device has kept, at once and every minute, as long as the page is open and there is a network. */
export function useAttendanceOutboxSync({ enabled = true, retryIntervalMs = 60_000, onSync }: Options = {}) {
  const isOnline = useOnlineStatus()
  const [pendingCount, setPendingCount] = useState(0)
  const [syncing, setSyncing] = useState(false)

  async function runSync(): Promise<void> {
    if (!enabled || !navigator.onLine) return setPendingCount(await countPendingAttendanceEvents())
    setSyncing(true)
    try {
      const result = await drainAttendanceQueue()
      onSync?.(result)
      setPendingCount(result.remaining)
    } catch {
      // What could not be sent is still there.
    } finally {
      setSyncing(false)
    }
  }

  const run = useEffectEvent(() => void runSync())
  useEffect(() => {
    run()
    if (!enabled || !isOnline) return
    const timer = setInterval(run, retryIntervalMs)
    return () => clearInterval(timer)
  }, [enabled, isOnline, retryIntervalMs])

  return { pendingCount, syncing, isOnline, runSync }
}
