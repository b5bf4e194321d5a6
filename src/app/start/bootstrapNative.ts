import { addBreadcrumb, installCrashHandlers } from '#/core/lifecycle/crashLog'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { onLifecycle, startLifecycleEvents } from '#/core/lifecycle/lifecycle'
import { applyOrientationLock } from '#/core/lifecycle/orientation'
import { flushAnalyticsEvents, trackEvent } from '#/core/lifecycle/telemetry'
import { runOutboxSync } from '#/core/offline/syncEngine'

let started = false

/** Connects the run with the phone around it. The first screen does not wait for any of this. */
export async function bootstrapNative(): Promise<void> {
  if (started) return
  started = true
  installCrashHandlers()
  await startLifecycleEvents()
  onLifecycle((event) => {
    addBreadcrumb(`lifecycle:${event}`)
    if (event !== 'resume' && event !== 'online') return
    runOutboxSync()
    flushAnalyticsEvents()
  })
  const device = await getDeviceInfo()
  await applyOrientationLock(device.isTablet)
  await trackEvent('screen_view', {
    screen: 'app_start',
    device: `${device.manufacturer} ${device.model}`,
    os: device.osVersion,
  })
}
