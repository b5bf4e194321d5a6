/*
 * Upserts one row per user and device with the installed version and the backend in use, and skips
 * what was already reported.
 */
import { backendClient } from '#/core/backend/client'
import { deviceStore } from '#/core/deviceStore'
import { APP_CLIENT_REPORTED_KEY, getClientDeviceId } from '#/core/lifecycle/clientDevice'
import type { InstalledVersion } from '#/device/installedVersion'

/** Tells the operators which version runs where: once per day, and at least once per run. */
export async function reportClient(userId: string, installed: InstalledVersion, backendUrl: string): Promise<void> {
  const key = `${APP_CLIENT_REPORTED_KEY}:${userId}`
  const now = new Date().toISOString()
  const today = now.slice(0, 10)
  // Both marks must be there: the session's for this run, the device's for today. The day is in
  // UTC, so in Tashkent it changes at 05:00.
  if (sessionStorage.getItem(key) && deviceStore.get(key) === today) return
  const { error } = await backendClient.from('app_clients').upsert(
    {
      user_id: userId,
      device_id: getClientDeviceId(),
      platform: installed.platform,
      app_version: installed.version_name,
      version_code: installed.version_code,
      last_seen_at: now,
      config_backend_url: backendUrl,
    },
    { onConflict: 'user_id,device_id' },
  )
  // Without the marks, the next call tries again.
  if (error) return
  deviceStore.set(key, today)
  sessionStorage.setItem(key, '1')
}
