import { Capacitor } from '@capacitor/core'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { isAndroidApp } from '#/device/platform'
import { VolmiraGeofence, WorkShift } from './phonePlugins'

/** They go on reporting while the application sleeps, so they need to know where to. */
const RECEIVERS = { VolmiraGeofence, WorkShift }
const ANSWER_LIMIT_MS = 4000

/** Tells the phone's attendance services to which backend they report. */
export async function updateNativeBackend(backendUrl: string, anonKey: string): Promise<void> {
  if (!isAndroidApp() || !backendUrl.startsWith('https://')) return
  const endpointUrl = `${backendUrl.replace(/\/+$/, '')}/functions/v1/attendance-native-event`
  for (const [name, plugin] of Object.entries(RECEIVERS)) {
    if (!Capacitor.isPluginAvailable(name)) continue
    await withTimeout(plugin.updateBackend({ endpointUrl, anonKey }), ANSWER_LIMIT_MS, name).catch((error) => logFailure(name, error))
  }
}
